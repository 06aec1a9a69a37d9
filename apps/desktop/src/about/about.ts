/*
 * Collects what the about window shows in one record. A failing engine version leaves its field
 * undefined instead of failing the whole reply, and a build without a known version reports 0 as
 * its time.
 */
import type { AboutInfo } from '@brondal/shared/about/records.ts'
import { getEngineVersion } from '@brondal/shell/engine-version.ts'
import type { Application } from '../application/application.ts'
import { installedVersion, resolveProtocolClientVersion } from '../application/build-stamp.ts'
import { updatePreferencesOf } from '../preferences/updates.ts'
import { isPortableApp, resolvePortableInstallerPath } from '../updates/install/portable-installer.ts'

export async function getAboutInfo(application: Application): Promise<AboutInfo> {
  // Also decides below whether an installer can be found, so both fields speak of the same
  // version.
  const version = resolveProtocolClientVersion()
  return {
    version,
    // A checkout was never built.
    buildTimestamp: installedVersion()?.timestamp ?? 0,
    shellVersion: `Node.js ${process.versions.node}`,
    engineVersion: await getEngineVersion().catch(() => undefined),
    channel: updatePreferencesOf(application).getChannel(),
    isPortable: isPortableApp(),
    installAvailable: resolvePortableInstallerPath(version) !== undefined,
  }
}
