/*
 * Answers the pages' requests about identities by passing each one to the identity service and
 * turning the identity that comes back into its public form. An export answers only that it went
 * through, and a deletion answers the public list that is left.
 */
import { toPublicIdentity } from '../identity/identity-service.ts'
import type { AppServices } from '../services/app-services.ts'
import type { RequestHandlers } from './register.ts'
import { claimUserWriteTarget } from './write-guard.ts'

/** Private keys stay in the main process: the pages get the public form of each identity. */
export const identityHandlers = ({ identities }: AppServices) =>
  ({
    'identities.list': () => identities.listPublic(),
    'identities.getActive': () => toPublicIdentity(identities.getActive()),
    'identities.setActive': (id) => toPublicIdentity(identities.setActive(id)),
    'identities.create': (name) => toPublicIdentity(identities.createIdentity(name)),
    'identities.importFile': (path) => toPublicIdentity(identities.importFromFile(path)),
    'identities.rename': ({ id, name }) => toPublicIdentity(identities.renameIdentity(id, name)),
    'identities.exportFile': ({ id, path }) => {
      // The path is claimed before the export is called, so a refused path ends the request with
      // nothing exported.
      identities.exportToFile(id, claimUserWriteTarget(path))
      return { ok: true }
    },
    'identities.delete': (id) => {
      identities.deleteIdentity(id)
      return identities.listPublic()
    },
  }) satisfies RequestHandlers
