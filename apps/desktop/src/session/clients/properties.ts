/*
 * Takes a row of client properties into the session: first into the raw properties, then into the
 * client's entry, then out to the followers. Clients without an entry get the first step too.
 */
import { parseInteger } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import { mergeClientProperties, storeClient, withClientProperties } from './entry.ts'

/** What a music bot plays, and whether it does: both show in the tree. */
const PLAYER_KEYS = ['player_state', 'player_title', 'song_title', 'song_metadata_title']

export function createClientProperties({ model, service, followers }: SessionCore) {
  return {
    captureClientProperties(row) {
      const clientId = parseInteger(row.clid, 0)
      if (clientId <= 0) return
      mergeClientProperties(model, clientId, row)
      service.handleClientRecordingFlag(clientId, row)
      const isMusicBot = service.promoteDuradAroFromDetails(clientId, row)
      // Player keys are not among the fields of an entry, so the rebuild is asked for here.
      if (isMusicBot && PLAYER_KEYS.some((key) => key in row)) service.scheduleTalkingTreeRebuild(clientId)

      const known = model.clientMap.get(clientId)
      if (!known) return
      const client = withClientProperties(known, row)
      if (client) {
        storeClient(model, client)
        service.requestTreeRebuild()
      }
      // Told even when no field of the entry was touched, since the raw properties may have
      // changed.
      followers.tell('clientChanged', clientId)
    },
  } satisfies SessionPart
}
