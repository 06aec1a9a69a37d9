import { isRtcNotOwnerError, isVideoBroadcastGoneError } from '@brondal/shared/errors/error-codes.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { t } from '../../i18n/language.ts'
import { useClientStore } from '../../store/client-store.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { broadcastKey, slotBroadcasts, type VideoSlot } from './broadcasts.ts'
import {
  accept,
  createTile,
  currentTile,
  decline,
  isWatched,
  keysOf,
  setWatched,
  useWatching,
  type WatchTile,
} from './state.ts'

const STREAM_WITHIN_MS = 15_000

/** Shows all that somebody shares, the screen first. */
export async function watchClient(slot: VideoSlot): Promise<void> {
  useWatching.setState({ error: '', isExpanded: true })
  try {
    for (const broadcast of slotBroadcasts(slot)) await watch(broadcast)
  } catch (error) {
    showFailure(error)
  }
}

export function stopClient(slot: VideoSlot): void {
  decline(slot)
  stop(slotBroadcasts(slot).map(broadcastKey))
}

/** Settles when the picture is there, or when nobody wants it any more. */
export async function watch(broadcast: VideoBroadcastEntry): Promise<void> {
  const key = broadcastKey(broadcast)
  const tab = useClientStore.getState().shownTab()
  if (isWatched(key) || tab.connectionId === null) return
  if (isSendingElsewhere(tab.connectionId)) throw new Error(t('channelVideo.stopOtherBroadcast'))
  const tile = createTile({ key, broadcast, tab })
  setWatched([...useWatching.getState().watched, tile])
  accept(tile)
  await subscribe(tile)
  // Whatever kept people from a picture before is over.
  if (currentTile(tile)) useWatching.setState({ error: '' })
}

/** Own pictures go to another server, and there is one connection for all. */
export const isSendingElsewhere = (connectionId: string | null): boolean =>
  rtcSession.localTrackCount > 0 && rtcSession.getMediaConnectionId() !== connectionId

export function stop(keys: readonly string[]): void {
  const { watched } = useWatching.getState()
  const stopped = watched.filter(({ key }) => keys.includes(key))
  if (stopped.length === 0) return
  setWatched(watched.filter((tile) => !stopped.includes(tile)))
  for (const tile of stopped) leave(tile)
  rtcSession.releasePeerIfIdle()
}

export const stopAll = (): void => stop(keysOf(() => true))

/** Gets the picture of a tile that people see already. */
export async function subscribe(tile: WatchTile): Promise<void> {
  const { tab, broadcast } = tile
  if (rtcSession.localTrackCount === 0) rtcSession.bindMediaConnection(tab.connectionId)
  let hasJoined = false
  try {
    await rtcSession.prepareForWatch()
    if (!currentTile(tile)) return
    await tab.ask('media.joinBroadcast', nameOf(broadcast))
    hasJoined = true
    await streamOf(tile)
  } catch (error) {
    // Whoever has stopped it has left, too.
    if (!currentTile(tile)) return
    setWatched(useWatching.getState().watched.filter(({ attempt }) => attempt !== tile.attempt))
    if (hasJoined) leave(tile)
    rtcSession.releasePeerIfIdle()
    throw error
  }
}

/** Whoever was in another channel for a moment gets nothing more of what they watched. */
export function joinAgain(keys: readonly string[]): void {
  for (const { key, tab, broadcast } of useWatching.getState().watched)
    if (keys.includes(key)) tab.ask('media.joinBroadcast', nameOf(broadcast)).catch(() => {})
}

/** Waits until the picture is there, or the tile has gone. */
async function streamOf(tile: WatchTile): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const settle = () => currentTile(tile)?.stream === null || resolve()
  const timer = setTimeout(() => reject(new Error(t('channelVideo.noStream'))), STREAM_WITHIN_MS)
  const unsubscribe = useWatching.subscribe(settle)
  settle()
  try {
    await promise
  } finally {
    clearTimeout(timer)
    unsubscribe()
  }
}

function leave({ tab, broadcast }: WatchTile): void {
  tab.ask('media.leaveBroadcast', nameOf(broadcast)).catch(() => {})
}

const nameOf = ({ broadcastId, type }: VideoBroadcastEntry) => ({ broadcastId, type })

/** Says why people don't see what they wanted to. */
export function showFailure(error: unknown): void {
  useWatching.setState({ error: reasonOf(error) })
}

function reasonOf(error: unknown): string {
  if (isRtcNotOwnerError(error)) return t('channelVideo.rtcNotOwner')
  if (isVideoBroadcastGoneError(error)) return t('channelVideo.broadcastGone')
  return errorText(error)
}
