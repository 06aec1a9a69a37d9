import type { Version } from '../application/version.ts'

export type InstallerType = 'native-updater' | 'setup-installer' | 'folder-update' | 'appimage'

/** A package that has been loaded, checked and unpacked. */
export type PreparedUpdate = {
  version: Version
  updateSourceDirectory: string
  /** The installer program, the AppImage, or the unpacked client's folder. */
  updateInstallerExecutable: string
  installerType: InstallerType
}

export type InstallSurroundings = {
  log(type: 'info' | 'error', message: string): void
  /** Offers to save a running recording, and waits for all that is still being written. With false, people stay. */
  mayEnd(): Promise<boolean>
  /** Ends the program once the installer waits for that. */
  exitForUpdate(): Promise<void>
}

/**
 * Starts the install. Only when it runs for sure does anything of the program end; a failure leaves all as it was. Where
 * people stay after all, it just resolves.
 */
export type RunInstall = (update: PreparedUpdate, surroundings: InstallSurroundings) => Promise<void>

/** People have read about this failure in a window of its own. */
export class UpdateUserNotifiedError extends Error {}
