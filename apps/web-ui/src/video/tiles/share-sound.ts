import {
  applyBrowserOutputSinkToMedia,
  resolveBrowserOutputSinkId,
  setSink,
} from '../../audio/output-sink.ts'
import { useClientStore } from '../../store/client-store.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { useWatching } from '../watching/state.ts'
import { shareAudioTrackVolume } from './share-volume.ts'

/** Plays the sound of the screens that people watch, as loud as they want it, until the returned function is called. */
export function followShareSound(): () => void {
  const players = new Map<MediaStreamTrack, HTMLAudioElement>()
  const closing = new AbortController()
  const { signal } = closing

  function settle() {
    const watching = useWatching.getState()
    const { deafened } = useClientStore.getState().voiceState
    const receivers = watching.watched.length > 0 ? rtcSession.getPeer()?.getReceivers() : undefined
    const heard = new Set((receivers ?? []).map(({ track }) => track).filter(isPlayable))
    for (const [track, player] of players) if (!heard.has(track)) stop(track, player)
    for (const track of heard) {
      const volume = deafened ? 0 : shareAudioTrackVolume(rtcSession.getRemoteAudioRole(track.id), watching)
      const player = players.get(track) ?? (volume > 0 ? play(track) : undefined)
      if (!player) continue
      player.volume = volume
      player.muted = volume === 0
    }
  }

  function play(track: MediaStreamTrack): HTMLAudioElement {
    const player = new Audio()
    player.srcObject = new MediaStream([track])
    players.set(track, player)
    applyBrowserOutputSinkToMedia(player, useClientStore.getState().voiceState.outputDeviceId)
    player.play().catch(() => {})
    return player
  }
  function stop(track: MediaStreamTrack, player: HTMLAudioElement) {
    players.delete(track)
    player.pause()
    player.srcObject = null
  }

  async function moveTo(outputId: string) {
    const sinkId = await resolveBrowserOutputSinkId(outputId, '')
    if (!sinkId || outputId !== useClientStore.getState().voiceState.outputDeviceId) return
    for (const player of players.values()) setSink(player, sinkId).catch(() => {})
  }

  const ends = [
    useWatching.subscribe(settle),
    useClientStore.subscribe(({ voiceState }, before) => {
      if (voiceState.deafened !== before.voiceState.deafened) settle()
      if (voiceState.outputDeviceId !== before.voiceState.outputDeviceId) moveTo(voiceState.outputDeviceId)
    }),
    rtcSession.onAudioAssignment(settle),
    rtcSession.onTrack(({ track }) => {
      // A server opens sections long before anything is heard in them.
      for (const change of ['mute', 'unmute', 'ended']) track.addEventListener(change, settle, { signal })
      settle()
    }),
  ]
  return () => {
    for (const end of ends) end()
    closing.abort()
    for (const [track, player] of players) stop(track, player)
  }
}

const isPlayable = ({ kind, readyState, muted }: MediaStreamTrack) =>
  kind === 'audio' && readyState === 'live' && !muted
