/*
 * Works out what a client's row shows around the nickname: the name with its group names and away
 * message, and the icons at the end. Both look up the client's groups in the maps of the server's
 * known groups, and skip whatever those lack. The helper for remote icons also leaves out icons
 * that cannot be fetched.
 */
import type { TrailingIcon } from '@brondal/shared/channel-tree/records.ts'
import type { ServerIconReference } from '@brondal/shared/server-icons/records.ts'
import { parseClientBadgesProperty } from '../clients/badges.ts'
import type { ClientEntry, GroupEntry } from '../model/model.ts'
import type { Groups } from './scene.ts'

/** The nickname between the names of the client's groups, as in '[Admin] Anna [VIP] (lunch)'. */
export function formatClientDisplayName(
  { nickname, serverGroups, channelGroupId, away, awayMessage }: ClientEntry,
  knownServerGroups: Groups,
  channelGroups: Groups,
): string {
  let before = ''
  let after = ''
  function addName(group?: GroupEntry) {
    // Mode 1 puts the name before the nickname, mode 2 behind it, and any other hides it.
    if (group?.nameMode === 1) before += `${before && ' '}${group.name}`
    if (group?.nameMode === 2) after += `${after && ' '}${group.name}`
  }
  // Names follow the client's own list, with the channel group last; the icons below are sorted
  // instead.
  for (const id of serverGroups) addName(knownServerGroups.get(Number(id)))
  addName(channelGroups.get(channelGroupId))
  const message = away && awayMessage.trim()
  return `${before && `[${before}] `}${nickname}${after && ` [${after}]`}${message ? ` (${message})` : ''}`
}

/** What stands at the end of a client's row: badges, then the icons of its groups, then its own. */
export function buildClientTrailingIcons(
  { serverGroups, channelGroupId, iconId }: ClientEntry,
  serverUniqueId: string,
  knownServerGroups: Groups,
  channelGroups: Groups,
  badges?: string,
): TrailingIcon[] {
  const sortIdOf = (id: number) => knownServerGroups.get(id)?.sortId ?? 0
  // Mapping makes a new list, so sorting leaves the client's own as it was. Equal sort ids fall
  // back to the group ids.
  const groups = serverGroups
    .map(Number)
    .sort((left, right) => sortIdOf(left) - sortIdOf(right) || left - right)
    .map((id) => knownServerGroups.get(id))
  return [
    ...parseClientBadgesProperty(badges).map(({ imageUrl, name }) => ({ url: imageUrl, title: name })),
    ...[...groups, channelGroups.get(channelGroupId)].flatMap((group) =>
      remoteIconsForId(group?.iconId ?? 0, serverUniqueId).map((icon) => ({ ...icon, title: group?.name })),
    ),
    ...remoteIconsForId(iconId, serverUniqueId),
  ]
}

export function remoteIconsForId(iconId: number, serverUniqueId: string): ServerIconReference[] {
  // An id of 0 means no icon. Negative ids are read as unsigned 32-bit numbers: -1 becomes
  // 4294967295.
  return iconId && serverUniqueId ? [{ iconId: iconId >>> 0, serverUniqueId }] : []
}
