import type { AboutInfo } from '@brondal/shared/about/records.ts'
import { getEngineVersion } from '@brondal/shell/engine-version.ts'
import { app } from '@brondal/shell/index.ts'
import type { Application } from '../application/application.ts'
import { updatePreferencesOf } from '../preferences/updates.ts'
import { CLIENT_VERSION } from '../session/client-version.ts'

/** A checkout has no version of its own. */
export function loadAppVersion(): string {
  return app.isPackaged ? app.getVersion() : CLIENT_VERSION
}

export async function getAboutInfo(application: Application): Promise<AboutInfo> {
  return {
    version: loadAppVersion(),
    // A checkout was never built.
    buildTimestamp: 0,
    shellVersion: `Node.js ${process.versions.node}`,
    engineVersion: await getEngineVersion().catch(() => undefined),
    channel: updatePreferencesOf(application).getChannel(),
    isPortable: !!process.env.PORTABLE_EXECUTABLE_DIR?.trim(),
  }
}
