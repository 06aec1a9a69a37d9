import { claimUserWriteTarget } from '../files/write-guard.ts'
import type { Subject } from '../requests/subject.ts'
import { toPublicIdentity } from './identity-service.ts'

/** Private keys stay in the main process: the pages get the public form of each identity. */
export const identities = {
  requests: {
    'identities.list': (_, { services }) => services.identities.listPublic(),
    'identities.getActive': (_, { services }) => toPublicIdentity(services.identities.getActive()),
    'identities.setActive': (id, { services }) => toPublicIdentity(services.identities.setActive(id)),
    'identities.create': (name, { services }) => toPublicIdentity(services.identities.createIdentity(name)),
    'identities.importFile': (path, { services }) =>
      toPublicIdentity(services.identities.importFromFile(path)),
    'identities.rename': ({ id, name }, { services }) =>
      toPublicIdentity(services.identities.renameIdentity(id, name)),
    'identities.exportFile': ({ id, path }, { services }) => {
      services.identities.exportToFile(id, claimUserWriteTarget(path))
      return { ok: true }
    },
    'identities.delete': (id, { services }) => {
      services.identities.deleteIdentity(id)
      return services.identities.listPublic()
    },
  },
} satisfies Subject
