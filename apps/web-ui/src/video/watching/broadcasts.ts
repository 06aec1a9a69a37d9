import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { clientIdOf, findOwnClient } from '../../store/walk-tree.ts'

/** All that one person shares. */
export type VideoSlot = {
  clientId: number
  nickname: string
  screen?: VideoBroadcastEntry
  camera?: VideoBroadcastEntry
}

export const isScreen = ({ type }: VideoBroadcastEntry): boolean => type === 1

/** Names a broadcast wherever it is watched. */
export const broadcastKey = ({ clientId, type, broadcastId }: VideoBroadcastEntry): string =>
  [clientId, type, broadcastId].join(':')

/** 0 while nobody in the tree is known to be oneself. */
export function findOwnClientId(tree: TreeNode[]): number {
  const own = findOwnClient(tree)
  return (own && clientIdOf(own)) ?? 0
}

/** By person, in the order in which each has begun. */
export function groupBroadcasts(broadcasts: readonly VideoBroadcastEntry[]): VideoSlot[] {
  const slots = new Map<number, VideoSlot>()
  for (const broadcast of broadcasts) {
    const { clientId, nickname } = broadcast
    const slot = slots.get(clientId) ?? { clientId, nickname: '' }
    slots.set(clientId, {
      ...slot,
      nickname: nickname || slot.nickname,
      [isScreen(broadcast) ? 'screen' : 'camera']: broadcast,
    })
  }
  return [...slots.values()]
}

/** The screen comes first. */
export const slotBroadcasts = ({ screen, camera }: VideoSlot): VideoBroadcastEntry[] =>
  [screen, camera].filter((broadcast) => broadcast !== undefined)

export const slotLabel = ({ nickname, clientId }: VideoSlot, t: Translator['t']): string =>
  nickname.trim() || t('channelVideo.clientFallback', { id: clientId })

export const slotKinds = (slot: VideoSlot, t: Translator['t']): string =>
  slotBroadcasts(slot)
    .map((broadcast) => t(isScreen(broadcast) ? 'channelVideo.screen' : 'channelVideo.camera'))
    .join(' + ')
