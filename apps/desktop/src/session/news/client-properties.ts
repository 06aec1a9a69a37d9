import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { mergeClientProperties, storeClient, withClientProperties } from '../clients/entry.ts'
import type { SessionCore } from '../core.ts'
import { requestTreeRebuild, scheduleTalkingTreeRebuild } from '../tree/rebuild.ts'
import { forgetPredecessor } from './clients.ts'
import { promoteDuradAroFromDetails } from './music-bots.ts'
import { handleClientRecordingFlag } from './recording.ts'

/** What a music bot plays, and whether it does: both show in the tree. */
const PLAYER_KEYS = ['player_state', 'player_title', 'song_title', 'song_metadata_title']

/** Takes over what a row says of somebody. */
export function captureClientProperties(session: SessionCore, row: NotifyRow): void {
  const { model, followers } = session
  const clientId = parseInteger(row.clid, 0)
  if (clientId <= 0) return
  forgetPredecessor(session, row)
  mergeClientProperties(model, clientId, row)
  handleClientRecordingFlag(session, clientId, row)
  const isMusicBot = promoteDuradAroFromDetails(session, clientId, row)
  if (isMusicBot && PLAYER_KEYS.some((key) => key in row)) scheduleTalkingTreeRebuild(session, clientId)

  const known = model.clientMap.get(clientId)
  if (!known) return
  const client = withClientProperties(known, row)
  if (client) {
    storeClient(model, client)
    requestTreeRebuild(session)
  }
  followers.tell('clientChanged', clientId)
}
