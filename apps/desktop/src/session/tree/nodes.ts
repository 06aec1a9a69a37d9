import type { TrailingIcon, TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { CLIENT_TYPE_MUSIC_BOT } from '../clients/types.ts'
import type { ChannelEntry } from '../model/model.ts'
import { parseChannelName } from './channel-name.ts'
import { remoteIconsForId } from './client-label.ts'
import type { TreeClientView } from './client-view.ts'
import { clientCanTalkInChannel } from './talk-right.ts'

export function serverNode(
  name: string,
  about: { serverUniqueId: string; serverIconId: number; children: TreeNode[] },
): TreeNode {
  const [remoteIcon] = remoteIconsForId(about.serverIconId, about.serverUniqueId)
  return {
    id: 'server-root',
    type: 'server',
    name,
    parentId: null,
    icon: 'server',
    meta: remoteIcon && { remoteIcon, trailingIcons: [remoteIcon] },
    children: about.children,
  }
}

/** `isDrawnDifferently` (`news/channels.ts`) names what is drawn here: nothing else draws a channel anew. */
export function channelNode(
  channel: ChannelEntry,
  about: { serverUniqueId: string; isOwn: boolean; isFull: boolean; children: TreeNode[] },
): TreeNode {
  const { id, parentID } = channel
  const { name, alignment } = parseChannelName(channel.name, parentID === 0n)
  const flags = setFlags(
    alignment && 'spacer',
    alignment && `align-${alignment}`,
    about.isOwn && 'own-channel',
    channel.password && 'password',
    channel.neededTalkPower > 0 && 'moderated',
    about.isFull && 'full',
  )
  return {
    id: `ch-${id}`,
    type: 'channel',
    name,
    parentId: parentID === 0n ? 'server-root' : `ch-${parentID}`,
    icon: alignment ? undefined : 'channel',
    flags: flags.length ? flags : undefined,
    meta: {
      cid: String(id),
      parent: String(parentID),
      order: String(channel.order),
      rawName: channel.name,
      displayName: name,
      alignment,
      trailingIcons: remoteIconsForId(channel.iconId, about.serverUniqueId),
    },
    children: about.children,
  }
}

export function clientNode(
  client: TreeClientView,
  channel: ChannelEntry,
  about: { name: string; isSelf: boolean; isHeard: boolean; trailingIcons: TrailingIcon[] },
): TreeNode {
  const type = client.type === CLIENT_TYPE_MUSIC_BOT ? 'bot' : 'user'
  const { isSelf } = about
  const { visual } = client
  const canTalk = clientCanTalkInChannel(client, channel)
  return {
    id: `u-${client.id}`,
    type,
    name: about.name,
    parentId: `ch-${channel.id}`,
    icon: type,
    flags: setFlags(
      isSelf && 'self',
      canTalk && 'can-talk',
      client.isTalker && 'is-talker',
      client.talkRequest && 'talk-request',
      client.talking && canTalk && about.isHeard && !visual.outputMuted && 'talking',
      visual.whispering && 'whispering',
      client.channelCommander && 'channel-commander',
      client.away && 'away',
      visual.inputMuted && 'input-muted',
      visual.outputMuted && 'output-muted',
      visual.cameraLive && 'camera-live',
      visual.screenLive && 'screen-live',
      client.recording && 'recording',
    ),
    meta: {
      clid: client.id,
      uid: client.uid.trim() || undefined,
      nickname: client.nickname,
      serverGroups: client.serverGroups,
      talkPower: client.talkPower,
      neededTalkPower: channel.neededTalkPower,
      isSelf,
      canTalk,
      talkRequestMessage: client.talkRequestMessage || undefined,
      awayMessage: (client.away && client.awayMessage) || undefined,
      country: client.country.trim() || undefined,
      trailingIcons: about.trailingIcons,
    },
  }
}

function setFlags(...flags: (string | false | null)[]): string[] {
  return flags.filter((flag) => typeof flag === 'string')
}
