import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { app } from '@brondal/shell/index.ts'
import { appInfoToVersion, loadAppInfo } from '../application/build-stamp.ts'
import { keptForApplication } from '../application/kept.ts'
import { Version } from '../application/version.ts'
import { noteOpenServers } from '../bookmarks/open-servers.ts'
import { updatePreferencesOf } from '../preferences/updates.ts'
import type { AppServices } from '../session/subject.ts'
import { allSaved } from '../settings/save-json.ts'
import { keepLastRecording } from '../voice/last-recording.ts'
import { mayLoseAllUnsaved } from '../windows/unsaved.ts'
import { ClientUpdater } from './client-updater.ts'
import { UpdateFlow } from './flow.ts'
import { loadMakerKey } from './maker-signature.ts'

export const updaterOf = keptForApplication((application) => {
  const preferences = updatePreferencesOf(application)
  return new ClientUpdater({
    currentVersion: ownVersion(),
    getChannel: () => preferences.getChannel(),
    cacheDirectory: app.getPath('userData'),
    makerKey: loadMakerKey(),
  })
})

export const updateFlowOf = keptForApplication(
  (application: AppServices) =>
    new UpdateFlow({
      updater: updaterOf(application),
      preferences: updatePreferencesOf(application),
      surroundings: {
        // People have agreed to a new start, and so to leaving their servers. They have not to losing anything.
        async mayEnd() {
          if (!(await mayLoseAllUnsaved())) return false
          const window = application.windows.main()
          if (window) await keepLastRecording(application, window)
          await allSaved()
          return true
        },
        async exitForUpdate() {
          await noteOpenServers(application).catch((error) => console.warn('[updater]', error))
          app.quit()
          return new Promise(() => {})
        },
      },
    }),
)

/** Without a stamp, nobody knows what would be newer: such a client counts as a checkout, which has no updates. */
function ownVersion(): Version {
  try {
    return appInfoToVersion(loadAppInfo())
  } catch (error) {
    console.warn('Failed to load app-info.json for updater:', errorMessage(error))
    return new Version(0, 0, 0)
  }
}
