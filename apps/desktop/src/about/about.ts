import type { AboutInfo } from '@brondal/shared/records/application.ts'
import { getEngineVersion } from '@brondal/shell/engine-version.ts'
import { app } from '@brondal/shell/index.ts'
import type { AppServices } from '../services/app-services.ts'
import { CLIENT_VERSION } from '../session/new-client.ts'

/** A checkout has no version of its own. */
export function loadAppVersion(): string {
  return app.isPackaged ? app.getVersion() : CLIENT_VERSION
}

export async function getAboutInfo({ version, updatePreferences }: AppServices): Promise<AboutInfo> {
  return {
    version,
    // A checkout was never built.
    buildTimestamp: 0,
    shellVersion: `Node.js ${process.versions.node}`,
    engineVersion: await getEngineVersion().catch(() => undefined),
    channel: updatePreferences.getChannel(),
    isPortable: !!process.env.PORTABLE_EXECUTABLE_DIR?.trim(),
  }
}
