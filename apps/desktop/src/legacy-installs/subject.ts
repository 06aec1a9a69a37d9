import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { app } from '@brondal/shell/index.ts'
import type { Subject } from '../application/subject.ts'
import { isPortableApp } from '../updates/install/portable-installer.ts'
import { syncLinuxLegacyDesktopEntry } from './desktop-entry.ts'
import { fixLegacyWindowsShortcuts, legacyShortcutRoots } from './shortcuts.ts'

const FIX_AFTER_MS = 3000

/** What installs of a former name have left in the system leads to this one. */
export const legacyInstalls = {
  async started(_, signal) {
    if (!app.isPackaged || isPortableApp()) return
    await delay(FIX_AFTER_MS, undefined, { signal, ref: false })
    if (process.platform === 'linux') syncLinuxLegacyDesktopEntry(process.execPath)
    if (process.platform !== 'win32') return
    await fixLegacyWindowsShortcuts({
      execPath: process.execPath,
      roots: legacyShortcutRoots(app.getPath('desktop'), app.getPath('appData')),
      markerFile: join(app.getPath('userData'), 'legacy-shortcuts-v1.done'),
    })
  },
} satisfies Subject
