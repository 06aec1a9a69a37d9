import { dialog } from '@brondal/shell/index.ts'
import type { Subject } from '../application/subject.ts'
import { claimUserWriteTarget } from '../chosen-files/write-guard.ts'
import { t } from '../i18n/app-locale.ts'
import { identitiesOf, toPublicIdentity } from './identity-service.ts'
import { openProfileCreateWindow, PROFILES } from './windows.ts'

/** Private keys stay in the main process: the pages get the public form of each identity. */
export const identities = {
  windows: { 'app.openProfilesWindow': PROFILES },
  requests: {
    'app.openProfileCreateWindow': async (_, call) => {
      await openProfileCreateWindow(call)
      return { ok: true }
    },
    'identities.list': (_, { application }) => identitiesOf(application).listPublic(),
    'identities.getActive': (_, { application }) => toPublicIdentity(identitiesOf(application).getActive()),
    'identities.setActive': async (id, { application }) =>
      toPublicIdentity(await identitiesOf(application).setActive(id)),
    'identities.create': async (name, { application }) =>
      toPublicIdentity(await identitiesOf(application).createIdentity(name)),
    'identities.importFile': async (path, { application }) =>
      toPublicIdentity(await identitiesOf(application).importFromFile(path)),
    'identities.rename': async ({ id, name }, { application }) =>
      toPublicIdentity(await identitiesOf(application).renameIdentity(id, name)),
    'identities.exportFile': async ({ id, path }, { application }) => {
      await identitiesOf(application).exportToFile(id, claimUserWriteTarget(path))
      return { ok: true }
    },
    'identities.delete': async (id, { application }) => {
      await identitiesOf(application).deleteIdentity(id)
      return identitiesOf(application).listPublic()
    },
  },
  async started(application) {
    if (!identitiesOf(application).isReplaced) return
    const text = t('identity.unreadable', { folder: application.settingsFolder })
    await dialog.showErrorBox(t('common.warning'), text)
  },
} satisfies Subject
