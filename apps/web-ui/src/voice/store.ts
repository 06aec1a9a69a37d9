/*
 * Holds the voice state of the shown tab, the local volume and mute of its clients, and the
 * actions that change them. Mute, deafen, away and voice mode ask the main process first, then
 * read the state back with refreshVoiceState, whose second argument stands in only if that read
 * fails. Whispering and local audio differ: they write what was asked into the store themselves.
 * Local audio is kept by client id in memory and by unique id in storage.
 */
import type { WhisperTarget } from '@brondal/shared/records/chat.ts'
import type { VoiceState } from '@brondal/shared/records/identity-voice-state.ts'
import {
  type ClientAudio,
  hydrateClientAudioFromTree,
  onClientAudioStored,
  saveClientAudioForUid,
} from '../audio/client-audio.ts'
import {
  type ClientAudioSettings,
  clampLatencyMs,
  clampVolumePercent,
  DEFAULT_CLIENT_AUDIO,
} from '../audio/client-volume.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { clientIdOf, findClient, positiveInteger, treeClientUniqueId } from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { readInOrder } from '../store/event-gate.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'

export type VoiceStore = {
  voiceState: VoiceState
  recording: boolean
  clientAudio: ClientAudio

  toggleMuted(): Promise<void>
  setMuted(muted: boolean, options?: { playSound?: boolean }): Promise<void>
  toggleDeafened(): Promise<void>
  setAway(state: boolean | string, options?: { all?: boolean }): Promise<void>
  toggleAway(): Promise<void>
  setVoiceMode(voiceActivation: boolean, pushToTalk: boolean, threshold: number): Promise<void>
  toggleWhisper(target?: Pick<WhisperTarget, 'userId' | 'nickname'>): Promise<void>
  setClientLocalAudio(clientId: number, patch: Partial<ClientAudioSettings>, uniqueId?: string): void
  applyContactLocalMute(uniqueId: string, muted: boolean): void
}

export const voice: Subject<VoiceStore> = {
  store: createVoice,
  // Client ids mean other people on another server, so no entry may carry over; tabRead fills the
  // map from the tree.
  tabChosen: () => ({ clientAudio: {} }),
  tabRead: ({ tree, serverInfo, clientAudio }) => ({
    clientAudio: hydrateClientAudioFromTree(tree, serverInfo?.uniqueId, clientAudio),
  }),
  tabShown: (_, get) => refreshVoiceState(get).catch(() => {}),
  events: (set) => ({ 'voice.stateChanged': (voiceState) => set({ voiceState }) }),
  eventsOfAllTabs: (_, get) => ({
    'voice.whisperFailed': ({ code }) => {
      const { text, whileHeld } = WHISPER_ERRORS[code]
      // While the key is held, people are still finding their targets.
      if (whileHeld || !get().voiceState.whisperHeld) get().pushLocalEvent(t(text), 'warn')
    },
  }),
  // Starts from an empty map, where tabRead hands over the current one, so that entries held in
  // memory don't mix with what was stored.
  started: (set) =>
    onClientAudioStored(() =>
      set(({ tree, serverInfo }) => ({
        clientAudio: hydrateClientAudioFromTree(tree, serverInfo?.uniqueId, {}),
      })),
    ),
}

/**
 * With whileHeld a warning shows even during a held whisper: mic_muted gets through, while
 * list_empty is dropped as long as whisperHeld is true.
 */
const WHISPER_ERRORS = {
  list_empty: { text: 'whisper.listEmpty', whileHeld: false },
  targets_unresolved: { text: 'whisper.targetsUnresolved', whileHeld: false },
  no_server_targets: { text: 'whisper.noServerTargets', whileHeld: true },
  mic_muted: { text: 'whisper.micMuted', whileHeld: true },
} as const

const SILENT_START: VoiceState = {
  muted: false,
  deafened: false,
  inputDeviceId: 'default',
  outputDeviceId: 'default',
  voiceActivation: false,
  pushToTalk: true,
  pttHeld: false,
  activationThreshold: 50,
  micElsewhereActive: false,
  nativeVoice: false,
  whisperHeld: false,
}

/** Microphone, speakers and away state belong to the main process: it is asked what came of each change. */
function createVoice(set: SetClientState, get: GetClientState): VoiceStore {
  const isAway = () => get().away !== false

  return {
    voiceState: SILENT_START,
    recording: false,
    clientAudio: {},

    async toggleMuted() {
      const muted = !get().voiceState.muted
      // Unmuting is refused while people are away, before anything is asked; muting still works.
      if (!muted && isAway()) return
      await get().shownTab().ask('voice.setMuted', muted)
      await refreshVoiceState(get, { muted })
    },

    async setMuted(muted, { playSound } = {}) {
      // An unmute while away changes nothing but still reads the state again, falling back to a
      // closed microphone when no answer comes.
      if (!muted && isAway()) return refreshVoiceState(get, { muted: true, pttHeld: false })
      // With push-to-talk the microphone opens only for as long as the key is held.
      const { ask } = get().shownTab()
      if (get().voiceState.pushToTalk && !playSound) await ask('voice.setPushToTalkHeld', !muted)
      else await ask('voice.setMuted', muted)
      await refreshVoiceState(get, { muted })
    },

    async toggleDeafened() {
      const deafened = !get().voiceState.deafened
      if (!deafened && isAway()) return
      await get().shownTab().ask('voice.setDeafened', deafened)
      await refreshVoiceState(get, { deafened })
    },

    async setAway(state, { all = false } = {}) {
      const away = state !== false
      // With 'Lunch' stored, true sends 'Lunch'; a string sends itself, and false sends an empty
      // message.
      const message = state === true ? readSetting('brondal.client.awayMessage') : state || ''
      // Both belong to the tab shown now. Taken after the wait, show would mark whichever tab
      // people had moved to as away.
      const { ask, show } = get().shownTab()
      await ask('connection.setAway', { away, message, all })
      if (typeof state === 'string' && state.trim()) writeSetting('brondal.client.awayMessage', state)
      show({ away: state })
      await refreshVoiceState(get)
    },
    toggleAway: () => get().setAway(!isAway()),

    async setVoiceMode(voiceActivation, pushToTalk, threshold) {
      await brondalInvoke('voice.setVoiceActivation', { enabled: voiceActivation, pushToTalk, threshold })
      // These values count only if the main process gives no answer. Without push-to-talk muted is
      // left out and keeps its present value.
      const muted = pushToTalk ? { muted: false } : {}
      const wanted = { voiceActivation, pushToTalk, activationThreshold: threshold, pttHeld: false, ...muted }
      await refreshVoiceState(get, wanted)
    },

    async toggleWhisper({ userId, nickname } = { userId: '', nickname: '' }) {
      const { whisperTarget, whisperHeld } = get().voiceState
      // A whisper under way ends here, whoever the new target is.
      if (whisperTarget || whisperHeld) return stopWhisper(set, get)
      if (!userId) return get().pushLocalEvent(t('whisper.noTarget'), 'warn')
      // 'u-5' gives the client id 5. If no usable number comes out, clientIds stays empty and the
      // target carries only userId and nickname.
      const clientId = positiveInteger(userId.replace(/^u-/, ''))
      const target = {
        userId,
        nickname,
        channelIds: [],
        label: nickname,
        clientIds: clientId ? [clientId] : [],
      }
      await get().shownTab().ask('voice.setWhisperTarget', target)
      set(({ voiceState }) => ({ voiceState: { ...voiceState, whisperTarget: target } }))
      get().pushLocalEvent(t('whisper.targetSet', { nickname }))
    },

    setClientLocalAudio(clientId, patch, uniqueId = '') {
      if (!Number.isInteger(clientId) || clientId <= 0) return
      const { clientAudio, tree, serverInfo } = get()
      // Later spreads win: the defaults fill what the client's entry lacks, so a patch of just
      // muted keeps volume and latency.
      const entry = { ...DEFAULT_CLIENT_AUDIO, ...clientAudio[clientId] }
      const node = findClient(tree, (client) => clientIdOf(client) === clientId)
      const uid = uniqueId.trim() || (node && treeClientUniqueId(node)) || entry.uid
      const settings = {
        muted: patch.muted ?? entry.muted,
        volume: clampVolumePercent(patch.volume ?? entry.volume),
        latencyMs: clampLatencyMs(patch.latencyMs ?? entry.latencyMs),
      }
      set({ clientAudio: { ...clientAudio, [clientId]: uid ? { ...settings, uid } : settings } })
      // The store has changed before this request, and a failed one is ignored, so the choice
      // holds here either way.
      if (isServed('voice.setClientLocalAudio'))
        get()
          .shownTab()
          .ask('voice.setClientLocalAudio', { clientId, ...settings })
          .catch(() => {})
      // Without a unique id the setting lives only in memory, because a client id means other
      // people on other servers.
      if (uid) saveClientAudioForUid(serverInfo?.uniqueId, uid, settings)
    },

    applyContactLocalMute(uniqueId, muted) {
      const uid = uniqueId.trim()
      const client = uid && findClient(get().tree, (node) => treeClientUniqueId(node) === uid)
      const clientId = client && clientIdOf(client)
      if (clientId) get().setClientLocalAudio(clientId, { muted }, uid)
    },
  }
}

/** Takes over what the main process says of the voice now. Without an answer we go by what was asked for. */
async function refreshVoiceState(get: GetClientState, wanted: Partial<VoiceState> = {}): Promise<void> {
  // Where voice.getState is not served, wanted is dropped too, and voiceState stays as it is.
  if (!isServed('voice.getState')) return
  await readInOrder(async () => {
    const { ask, show } = get().shownTab()
    // A failed read becomes null, and wanted is laid over the state held by then: toggleMuted
    // passes { muted: true }, and the rest stays.
    const answer = await ask('voice.getState').catch(() => null)
    show(({ voiceState }) => ({ voiceState: answer ?? { ...voiceState, ...wanted } }))
  })
}

export async function stopWhisper(set: SetClientState, get: GetClientState): Promise<void> {
  const { ask } = get().shownTab()
  // This may fail without stopping the rest. If voice.stopWhisper fails, the error goes to the
  // caller and whisperTarget stays, so the next toggle tries to end it again.
  await ask('voice.setWhisperHeld', false).catch(() => {})
  await ask('voice.stopWhisper')
  set(({ voiceState: { whisperTarget: _, ...voiceState } }) => ({
    voiceState: { ...voiceState, whisperHeld: false },
  }))
}
