import { commandLine } from '../command-line.ts'

/**
 * Whether there is Wayland and nothing else. It lets no program choose the place of its windows, or bring one of them
 * to the front while people are elsewhere, and a new one takes the keyboard.
 */
export function isOnlyWayland(): boolean {
  return isOnWayland() && !process.env.DISPLAY
}

/** Whether the desktop gives windows their size. Of one that takes another by itself, only a part would be seen. */
export const isInTiles = (): boolean => isOnlyWayland() && Boolean(process.env.SWAYSOCK)

/**
 * Whether programs see all screens and windows. In a Wayland session they see at most those of X, and only the system
 * itself can ask people what they want to show.
 */
export const seesDesktop = (): boolean => isOnX() && !process.env.WAYLAND_DISPLAY

/** Whether this is a Wayland session, with or without an X server beside it. */
export const isOnWayland = (): boolean =>
  process.platform === 'linux' && !commandLine.hasSwitch('headless') && Boolean(process.env.WAYLAND_DISPLAY)

/** Chromium goes by the kind of the log-in, which is that of a terminal where people have started Wayland from one. */
export const sessionKind = () => (process.env.WAYLAND_DISPLAY ? { XDG_SESSION_TYPE: 'wayland' } : {})

/** Whether our windows are on an X server, which may be one of a Wayland session. */
export function isOnX(): boolean {
  return process.platform === 'linux' && !commandLine.hasSwitch('headless') && Boolean(process.env.DISPLAY)
}

/** Where there are both, Chromium runs on X. Left to itself, it goes by the kind of the log-in, which may be unknown. */
export function displaySwitches(): string[] {
  if (process.platform !== 'linux' || commandLine.hasSwitch('headless')) return []
  return [isOnlyWayland() ? '--ozone-platform=wayland' : '--ozone-platform=x11']
}
