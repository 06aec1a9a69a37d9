import { queryClientInfo } from '../../protocol/commands.ts'
import { parseBigIntId } from '../../protocol/values.ts'
import { mergeClientProperties } from '../clients/entry.ts'
import { promoteDuradAroFromDetails } from '../news/music-bots.ts'
import type { Session } from '../session.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'

/** Asks for the channel of everybody who has come without one. */
export async function resolveMissingClientChannels(session: Session): Promise<void> {
  const { model } = session
  const { client } = model
  if (!client) return
  for (const clientId of [...model.unresolvedClientChannels]) {
    const details = await queryClientInfo(client, clientId).catch(() => undefined)
    if (model.client !== client) return
    // A client may have left, or told its channel, while the server answered.
    if (!details || !model.unresolvedClientChannels.has(clientId)) continue
    mergeClientProperties(model, clientId, details)
    promoteDuradAroFromDetails(session, clientId, details)
    syncClientCountryOntoTree(session, clientId, details.client_country)
    const channelID = parseBigIntId(details.ctid ?? details.cid ?? details.client_channel_id)
    const entry = model.clientMap.get(clientId)
    if (channelID === 0n) continue
    model.unresolvedClientChannels.delete(clientId)
    if (entry) model.clientMap.set(clientId, { ...entry, channelID })
    requestTreeRebuild(session)
  }
}

function syncClientCountryOntoTree(session: Session, clientId: number, rawCountry?: string): void {
  const { clientMap } = session.model
  const client = clientMap.get(clientId)
  const country = rawCountry?.trim()
  if (!client || country === undefined || country === client.country) return
  clientMap.set(clientId, { ...client, country })
  requestTreeRebuild(session)
}
