import { claimUserWriteTarget } from '../files/write-guard.ts'
import type { Subject } from '../requests/subject.ts'
import { toPublicIdentity } from './identity-service.ts'

/** Private keys stay in the main process: the pages get the public form of each identity. */
export const identities = {
  requests: {
    'identities.list': (_, { services }) => services.identities.listPublic(),
    'identities.getActive': (_, { services }) => toPublicIdentity(services.identities.getActive()),
    'identities.setActive': async (id, { services }) =>
      toPublicIdentity(await services.identities.setActive(id)),
    'identities.create': async (name, { services }) =>
      toPublicIdentity(await services.identities.createIdentity(name)),
    'identities.importFile': async (path, { services }) =>
      toPublicIdentity(await services.identities.importFromFile(path)),
    'identities.rename': async ({ id, name }, { services }) =>
      toPublicIdentity(await services.identities.renameIdentity(id, name)),
    'identities.exportFile': async ({ id, path }, { services }) => {
      await services.identities.exportToFile(id, claimUserWriteTarget(path))
      return { ok: true }
    },
    'identities.delete': async (id, { services }) => {
      await services.identities.deleteIdentity(id)
      return services.identities.listPublic()
    },
  },
} satisfies Subject
