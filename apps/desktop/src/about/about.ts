import type { AboutInfo } from '@brondal/shared/about/records.ts'
import { getEngineVersion } from '@brondal/shell/engine-version.ts'
import { app } from '@brondal/shell/index.ts'
import type { Application } from '../application/application.ts'
import { updatePreferencesOf } from '../preferences/updates.ts'
import { appInfoToVersion, loadAppInfo, resolveProtocolClientVersion } from '../updates/build-stamp.ts'

export async function getAboutInfo(application: Application): Promise<AboutInfo> {
  return {
    version: resolveProtocolClientVersion(),
    // A checkout was never built.
    buildTimestamp: app.isPackaged ? appInfoToVersion(loadAppInfo()).timestamp : 0,
    shellVersion: `Node.js ${process.versions.node}`,
    engineVersion: await getEngineVersion().catch(() => undefined),
    channel: updatePreferencesOf(application).getChannel(),
    isPortable: !!process.env.PORTABLE_EXECUTABLE_DIR?.trim(),
  }
}
