/** The main window opens with it, at the very first start before anything else is loaded. */
export const MAIN_WINDOW_SIZE = { width: 1280, height: 720 }
