import { keptBeside } from '../application/kept.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { keptForConnection } from '../session/kept.ts'
import { followActivity } from './activity.ts'
import { logFailure, openChosenDevices } from './apply-settings.ts'
import { isWhispering } from './audience.ts'
import { dropUnresolvedClientLocalAudio, pushClientLocalAudio } from './client-audio.ts'
import { showRecording } from './recording.ts'
import { syncNativeSend } from './send-decision.ts'
import { isServingTab, servedSession, usesNativeVoice } from './served-tab.ts'
import { rewarmNativeVoiceClients } from './server/binding.ts'
import { watchPageMicrophone } from './server/page-microphone.ts'
import { stopTransmitSound } from './soundboard.ts'
import { broadcastState } from './state.ts'
import { endPttDelay, releasePtt } from './talk-mode.ts'
import { showTestSilence } from './test-silence.ts'
import type { Voice } from './voice.ts'
import { checkRightToTalk, warnOfFullRecording, warnOfSilentMicrophone } from './warnings.ts'
import { checkWhereabouts } from './whereabouts.ts'
import { endWhisperElsewhere, endWhisperHold, refuseWhisper, updateWhisperHold } from './whisper/hold.ts'

const CHECK_ENGINE_EVERY_MS = 3000
const CHECK_DEVICES_EVERY_MS = 1000

/**
 * What voice does when something happens in the tabs, in the order in which it has to happen: whoever must not be heard
 * any more is silent before anybody is told.
 */
export function followTabs(voice: Voice): void {
  const { connection, whisper } = voice
  const isMuted = () => connection.getActiveAudioState().inputMuted
  let wasMuted = isMuted()

  connection.onAudioStateChanged(() => {
    // The server may just have learned what people chose.
    if (voice.testing.size > 0) showTestSilence(voice)
    if (!connection.getTransmitConnectionId()) stopTransmitSound(voice)
    void syncVoiceBindAfterStateChange(voice)
    broadcastState(voice)
    const isOpened = wasMuted && !isMuted()
    wasMuted = isMuted()
    if (isOpened) endWhisperElsewhere(voice)
    followActivity(voice)
  })

  connection.onActiveConnectionChanged(() => {
    void syncVoiceBindAfterStateChange(voice)
    broadcastState(voice)
    wasMuted = isMuted()
    followActivity(voice)
  })

  connection.onSessionConnected((connectionId) => {
    // Other backends than those in use have been waiting for that.
    openChosenDevices(voice).catch(logFailure)
    broadcastState(voice)
    if (connectionId === connection.getVoiceBindConnectionId()) {
      // Of those who were there before us, the server tells only now.
      rewarmNativeVoiceClients(voice)
      pushClientLocalAudio(voice)
    }
    if (whisper.held) {
      updateWhisperHold(voice)
      broadcastState(voice)
    }
    if (!usesNativeVoice(voice)) watchPageMicrophone(voice)
    const session = connection.trySession(connectionId)
    if (session) checkWhileConnected(session)
  })

  connection.onTreeChanged(() => {
    if (whisper.held) updateWhisperHold(voice)
  })

  connection.onConnectionRemoved((connectionId) => {
    // Nothing is left on which people could end it.
    if ((whisper.holds.get(undefined) ?? whisper.chosen)?.connectionId === connectionId) endWhisperHold(voice)
  })

  connection.onWhisperNoTargets(() => {
    if (whisper.held) refuseWhisper(voice)
  })

  const checkWhileConnected = keptForConnection((session, signal) => {
    const timers = [
      setInterval(() => {
        // The engine has failed: another one takes its place.
        if (session === voice.served && !isServingTab(voice)) void syncNativeSend(voice)
      }, CHECK_ENGINE_EVERY_MS).unref(),
      setInterval(() => {
        if (session !== voice.served || !isServingTab(voice)) return
        checkWhereabouts(voice, session)
        const { isOwnTalking, ownClientCanTalk } = session.service
        const isTalkingHere = isOwnTalking() && !isWhispering(voice)
        if (isTalkingHere || ownClientCanTalk()) checkRightToTalk(voice, session)
      }, CHECK_DEVICES_EVERY_MS).unref(),
    ]
    signal.addEventListener('abort', () => {
      for (const timer of timers) clearInterval(timer)
    })
  })
}

/** What people learn of their devices. */
export function followController(voice: Voice): void {
  const { engine, onRecordingFull } = voice.controller
  engine.on('devices_changed', () => voice.broadcast('voice.devicesChanged', undefined))
  engine.on('microphone_silent', () => warnOfSilentMicrophone(voice))
  onRecordingFull(() => warnOfFullRecording(voice))
}

const lastKnown = keptBeside((_: Voice) => ({
  microphoneIn: null as string | null,
  client: null as NativeProtocolClient | null,
}))

/** Something has changed in the tabs. Whoever must not be heard any more is silent when this returns. */
async function syncVoiceBindAfterStateChange(voice: Voice): Promise<void> {
  const last = lastKnown(voice)
  const servedClient = () => servedSession(voice)?.model.client ?? null
  const microphoneIn = voice.connection.getMicrophoneConnectionId()
  // Whoever holds the key is speaking on the server before.
  if (microphoneIn !== last.microphoneIn) releasePtt(voice)
  endPttDelay(voice)
  last.microphoneIn = microphoneIn
  if (servedClient() !== last.client) dropUnresolvedClientLocalAudio(voice)
  await syncNativeSend(voice)
  const client = servedClient()
  if (client === last.client || !isServingTab(voice)) return
  last.client = client
  pushClientLocalAudio(voice)
  showRecording(voice)
  voice.onVoiceRebound.tell()
}
