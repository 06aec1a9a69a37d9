import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import { isDuradAroActivelyPlaying } from '../clients/types.ts'
import { emptyClientVisualState } from '../clients/visual-state.ts'
import type { ClientEntry, ClientVisualState } from '../model/model.ts'

/** All that the session knows of a client and the tree shows. */
export type TreeClient = {
  client: ClientEntry
  visual?: ClientVisualState
  properties?: NotifyRow
  recording?: boolean
}

export type TreeClientView = ClientEntry & { visual: ClientVisualState; talking: boolean; recording: boolean }

const DARK = emptyClientVisualState()

/** What the server has sent of a client may say more than its entry, which may come from a mere list. */
export function viewClient(
  { client, visual = DARK, properties = {}, recording = false }: TreeClient,
  isOwn: boolean,
): TreeClientView {
  const {
    client_icon_id: iconId,
    client_channel_group_id: channelGroupId,
    client_servergroups: serverGroups,
    client_is_channel_commander: channelCommander,
    client_away: away,
    client_away_message: awayMessage,
  } = properties
  return {
    ...client,
    visual,
    recording,
    talking: visual.talking || isDuradAroActivelyPlaying(client, properties),
    iconId: iconId === undefined ? client.iconId : parseUnsignedIconId(iconId),
    channelGroupId: parseInteger(channelGroupId, client.channelGroupId),
    serverGroups: serverGroups?.split(',').filter(Boolean) ?? client.serverGroups,
    channelCommander: channelCommander === undefined ? client.channelCommander : channelCommander === '1',
    // Of the own away state the entry holds the user's choice.
    away: isOwn || away === undefined ? client.away : away === '1',
    awayMessage: isOwn ? client.awayMessage : (awayMessage ?? client.awayMessage),
  }
}
