/**
 * Where only a dialog of the system shows screens and windows, these two are all that is listed. They stand for
 * whatever people choose there.
 */
export const ANY_SCREEN = 'screen:any'
export const ANY_WINDOW = 'window:any'

export const isAnySource = (id: string): boolean => id === ANY_SCREEN || id === ANY_WINDOW
