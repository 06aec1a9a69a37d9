/*
 * Turns what people do with microphone, speakers, away state, whisper and the volume of others
 * into requests to the main process, and brings the outcome into the store. Most voice actions
 * send their request first and then call refreshVoiceState, which replaces the whole voiceState
 * with the answer. Whisper targets and the audio of single clients are written to the store
 * directly. Being away limits the rest: muting and deafening still work, undoing them does not.
 */
import type { VoiceState } from '@brondal/shared/records/identity-voice-state.ts'
import { saveClientAudioForUid } from '../audio/client-audio.ts'
import { clampLatencyMs, clampVolumePercent, DEFAULT_CLIENT_AUDIO } from '../audio/client-volume.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { clientIdOf, findClient, positiveInteger, treeClientUniqueId } from '../channel-tree/walk.ts'
import { readStored, writeStored } from '../storage/stored.ts'
import { readInOrder } from './event-gate.ts'
import type { GetClientState, SetClientState, VoiceActions } from './state.ts'

const AWAY_MESSAGE_KEY = 'brondal.client.awayMessage'

/** Microphone, speakers and away state belong to the main process: it is asked what came of each change. */
export function createVoice(set: SetClientState, get: GetClientState): VoiceActions {
  // An empty message counts as away too, so the comparison is with false and not by truthiness.
  const isAway = () => get().away !== false

  return {
    async toggleMuted() {
      const muted = !get().voiceState.muted
      if (!muted && isAway()) return
      await brondalInvoke('voice.setMuted', muted)
      await refreshVoiceState(set, { muted })
    },

    async setMuted(muted, { playSound } = {}) {
      // Stands before the push-to-talk branch, so that holding the key opens nothing while away.
      // Releasing it passes, as `muted` is true then.
      if (!muted && isAway()) return refreshVoiceState(set, { muted: true, pttHeld: false })
      // With push-to-talk the microphone opens only for as long as the key is held.
      if (get().voiceState.pushToTalk && !playSound) await brondalInvoke('voice.setPushToTalkHeld', !muted)
      else await brondalInvoke('voice.setMuted', muted)
      await refreshVoiceState(set, { muted })
    },

    async toggleDeafened() {
      const deafened = !get().voiceState.deafened
      if (!deafened && isAway()) return
      await brondalInvoke('voice.setDeafened', deafened)
      // The fallback names `deafened` alone. Whether the microphone was muted along with it is
      // known only from the answer.
      await refreshVoiceState(set, { deafened })
    },

    async setAway(state, { all = false } = {}) {
      const away = state !== false
      // `true` takes the last stored message, a text is sent as it is, and false becomes ''.
      const message = state === true ? (readStored(AWAY_MESSAGE_KEY) ?? '') : state || ''
      await brondalInvoke('connection.setAway', { away, message, all })
      // Comes after the request, so a rejected one changes neither storage nor store. A blank text
      // does not overwrite the last real message.
      if (typeof state === 'string' && state.trim()) writeStored(AWAY_MESSAGE_KEY, state)
      set({ away: state })
      await refreshVoiceState(set, {})
    },
    toggleAway: () => get().setAway(!isAway()),

    async setVoiceMode(voiceActivation, pushToTalk, threshold) {
      await brondalInvoke('voice.setVoiceActivation', { enabled: voiceActivation, pushToTalk, threshold })
      // With push-to-talk the key decides when the microphone opens, so a lasting mute is not
      // assumed.
      const muted = pushToTalk ? { muted: false } : {}
      const wanted = { voiceActivation, pushToTalk, activationThreshold: threshold, pttHeld: false, ...muted }
      await refreshVoiceState(set, wanted)
    },

    async toggleWhisper({ userId, nickname } = { userId: '', nickname: '' }) {
      const { whisperTarget, whisperHeld } = get().voiceState
      // Ends a running whisper whoever is passed: with u-5 as target, a call for u-7 stops it and
      // does not switch.
      if (whisperTarget || whisperHeld) return stopWhisper(set)
      if (!userId) return get().pushLocalEvent('Kein Whisper-Ziel gewählt', 'warn')
      // 'u-5' gives 5. An id without a positive number gives null, and `clientIds` stays empty.
      const clientId = positiveInteger(userId.replace(/^u-/, ''))
      const target = {
        userId,
        nickname,
        channelIds: [],
        label: nickname,
        clientIds: clientId ? [clientId] : [],
      }
      await brondalInvoke('voice.setWhisperTarget', target)
      set(({ voiceState }) => ({ voiceState: { ...voiceState, whisperTarget: target } }))
      get().pushLocalEvent(
        `Whisper an ${nickname}: Hotkey der Whisperliste halten oder erneut „Anflüstern“ zum Beenden`,
      )
    },

    setClientLocalAudio(clientId, patch, uniqueId = '') {
      if (!Number.isInteger(clientId) || clientId <= 0) return
      const { clientAudio, tree, serverInfo } = get()
      const entry = { ...DEFAULT_CLIENT_AUDIO, ...clientAudio[clientId] }
      const node = findClient(tree, (client) => clientIdOf(client) === clientId)
      // The caller's id comes first, then the one in the tree, then the one remembered, which
      // still serves when the client has left the tree.
      const uid = uniqueId.trim() || (node && treeClientUniqueId(node)) || entry.uid
      // `??` keeps false and 0 from the patch, so unmuting and silence are not mistaken for
      // missing values.
      const settings = {
        muted: patch.muted ?? entry.muted,
        volume: clampVolumePercent(patch.volume ?? entry.volume),
        latencyMs: clampLatencyMs(patch.latencyMs ?? entry.latencyMs),
      }
      set({ clientAudio: { ...clientAudio, [clientId]: uid ? { ...settings, uid } : settings } })
      if (isServed('voice.setClientLocalAudio'))
        brondalInvoke('voice.setClientLocalAudio', { clientId, ...settings }).catch(() => {})
      if (uid) saveClientAudioForUid(serverInfo?.uniqueId, uid, settings)
    },

    applyContactLocalMute(uniqueId, muted) {
      const uid = uniqueId.trim()
      // Somebody who is not in the tree is passed over, and nothing is stored for them here.
      const client = uid && findClient(get().tree, (node) => treeClientUniqueId(node) === uid)
      const clientId = client && clientIdOf(client)
      if (clientId) get().setClientLocalAudio(clientId, { muted }, uid)
    },
  }
}

/** Takes over what the main process says of the voice now. Without an answer we go by what was asked for. */
export async function refreshVoiceState(
  set: SetClientState,
  wanted: Partial<VoiceState> = {},
): Promise<void> {
  // Where the channel is not served, `wanted` is dropped as well and the store stays as it was.
  if (!isServed('voice.getState')) return
  await readInOrder(async () => {
    const answer = await brondalInvoke('voice.getState').catch(() => null)
    set(({ voiceState }) => ({ voiceState: answer ?? { ...voiceState, ...wanted } }))
  })
}

export async function stopWhisper(set: SetClientState): Promise<void> {
  // A failure here is swallowed so that stopWhisper is still asked for. If that one fails, the
  // target stays in the store and the next toggle tries again.
  await brondalInvoke('voice.setWhisperHeld', false).catch(() => {})
  await brondalInvoke('voice.stopWhisper')
  set(({ voiceState: { whisperTarget: _, ...voiceState } }) => ({
    voiceState: { ...voiceState, whisperHeld: false },
  }))
}
