import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { text } from '../settings/kinds.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { playSound } from '../sound-packs/play-sound.ts'
import { readInOrder } from '../store/event-gate.ts'
import type { GetClientState, Subject } from '../store/subject.ts'
import type { VolumeDialogTarget } from './ClientVolumeDialog.tsx'
import { createRecording, type RecordingStore } from './recording.ts'

type VoiceStore = RecordingStore & {
  voiceState: VoiceState

  toggleMuted(): Promise<void>
  /** Without `isHeard`, it is part of push-to-talk where people use that. */
  setMuted(muted: boolean, options?: { isHeard?: boolean }): Promise<void>
  toggleDeafened(): Promise<void>
  setAway(state: boolean | string, options?: { all?: boolean }): Promise<void>
  toggleAway(): Promise<void>
  setVoiceMode(voiceActivation: boolean, pushToTalk: boolean, threshold: number): Promise<void>
}

type Dialogs = { volumeDialogTarget: VolumeDialogTarget; echoTestOpen: true }

const SETTINGS = {
  'brondal.client.awayMessage': text(),
}

export const voice: Subject<VoiceStore, Dialogs, typeof SETTINGS> = {
  settings: SETTINGS,
  store: (_, get) => createVoice(get),
  dialogs: {
    volumeDialogTarget: {
      belongsTo: 'connection',
      load: async () => (await import('./ClientVolumeDialog.tsx')).ClientVolumeDialog,
    },
    echoTestOpen: { load: async () => (await import('./EchoTestDialog.tsx')).EchoTestDialog },
  },
  tabShown: (_, get) => refreshVoiceState(get).catch(() => {}),
  events: (set, get) => ({
    'voice.stateChanged': (voiceState) => set({ voiceState }),
    'voice.warned': ({ text }) => get().showToast(text),
    'voice.recordingFull': () => get().toggleWavRecording(),
  }),
}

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
  // A page that comes back after a crash speaks only once it knows that nobody else does.
  nativeVoice: true,
  whisperHeld: false,
  recording: false,
}

/** Microphone, speakers and away state belong to the main process: it is asked what came of each change. */
function createVoice(get: GetClientState): VoiceStore {
  const isAway = () => get().away !== false

  return {
    voiceState: SILENT_START,
    ...createRecording(get),

    async toggleMuted() {
      const muted = !get().voiceState.muted
      if (!muted && isAway()) return
      await get().shownTab().ask('voice.setMuted', muted)
      playSound(muted ? 'microphone.muted' : 'microphone.activated')
      await refreshVoiceState(get, { muted })
    },

    async setMuted(muted, { isHeard } = {}) {
      if (!muted && isAway()) return refreshVoiceState(get, { muted: true, pttHeld: false })
      // With push-to-talk the microphone opens only for as long as the key is held.
      const { ask } = get().shownTab()
      if (get().voiceState.pushToTalk && !isHeard) await ask('voice.setPushToTalkHeld', !muted)
      else await ask('voice.setMuted', muted)
      if (isHeard) playSound(muted ? 'microphone.muted' : 'microphone.activated')
      await refreshVoiceState(get, { muted })
    },

    async toggleDeafened() {
      const deafened = !get().voiceState.deafened
      if (!deafened && isAway()) return
      await get().shownTab().ask('voice.setDeafened', deafened)
      playSound(deafened ? 'sound.muted' : 'sound.activated')
      await refreshVoiceState(get, { deafened })
    },

    async setAway(state, { all = false } = {}) {
      const away = state !== false
      const message = state === true ? readSetting('brondal.client.awayMessage') : state || ''
      const { ask, show } = get().shownTab()
      await ask('connection.setAway', { away, message, all })
      if (typeof state === 'string' && state.trim()) writeSetting('brondal.client.awayMessage', state)
      show({ away: state })
      await refreshVoiceState(get)
    },
    toggleAway: () => get().setAway(!isAway()),

    async setVoiceMode(voiceActivation, pushToTalk, threshold) {
      // The window may close before there is an answer.
      writeSetting('brondal.settings.audio.voiceActivation', voiceActivation)
      writeSetting('brondal.settings.audio.pushToTalk', pushToTalk)
      writeSetting('brondal.settings.audio.activationThreshold', threshold)
      await brondalInvoke('voice.setVoiceActivation', { enabled: voiceActivation, pushToTalk, threshold })
      const muted = pushToTalk ? { muted: false } : {}
      const wanted = { voiceActivation, pushToTalk, activationThreshold: threshold, pttHeld: false, ...muted }
      await refreshVoiceState(get, wanted)
    },
  }
}

/** Takes over what the main process says of the voice now. Without an answer we go by what was asked for. */
async function refreshVoiceState(get: GetClientState, wanted: Partial<VoiceState> = {}): Promise<void> {
  if (!isServed('voice.getState')) return
  await readInOrder(async () => {
    const { ask, show } = get().shownTab()
    const answer = await ask('voice.getState').catch(() => null)
    show(({ voiceState }) => ({ voiceState: answer ?? { ...voiceState, ...wanted } }))
  })
}
