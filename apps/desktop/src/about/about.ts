import type { AboutInfo } from '@brondal/shared/records/application.ts'
import { app } from '@brondal/shell/index.ts'
import type { AppServices } from '../services/app-services.ts'
import { CLIENT_VERSION } from '../session/new-client.ts'

/** A checkout has no version of its own. */
export function loadAppVersion(): string {
  return app.isPackaged ? app.getVersion() : CLIENT_VERSION
}

export function getAboutInfo({ version, updatePreferences }: AppServices): AboutInfo {
  return {
    version,
    buildTimestamp: Date.now(),
    shellVersion: process.versions.node,
    channel: updatePreferences.getChannel(),
    isPortable: !!process.env.PORTABLE_EXECUTABLE_DIR?.trim(),
  }
}
