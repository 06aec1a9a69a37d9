/*
 * Opens a voice engine when mounted, closes it when unmounted, and keeps it in step with the app
 * through a component that draws nothing. Received frames go from the bridge into the engine,
 * while settings of people, speakers and master volume are handed over when they change. The
 * microphone runs only while the shown server is connected. Playback ids are made from connection
 * and client id, so the same client id on two servers can be set apart.
 */
import { useEffect, useRef, useState } from 'react'
import type { ClientAudio } from '../audio/client-audio.ts'
import { DEFAULT_CLIENT_AUDIO } from '../audio/client-volume.ts'
import { findBrowserInputId } from '../audio/microphone.ts'
import { refreshBrowserOutputSink } from '../audio/output-sink.ts'
import { brondalOn } from '../bridge/brondal.ts'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { useBrowserDevice } from './browser-device.ts'
import { createWebAudioOpusEngine, type WebAudioOpusEngine } from './engine.ts'
import { PLAYED_CODECS, voicePlaybackClientId } from './played-frames.ts'
import { keepSpeaking } from './speech.ts'

/** The page's voice engine, for as long as this is there. */
export default function PageVoice() {
  const [engine, setEngine] = useState<WebAudioOpusEngine>()
  useEffect(() => {
    const opened = createWebAudioOpusEngine()
    setEngine(opened)
    return () => void opened.close().catch(() => {})
  }, [])
  // The engine is made in an effect, so the first render has none. The hooks below start only once
  // there is one.
  return engine && <Conversation engine={engine} />
}

function Conversation({ engine }: { engine: WebAudioOpusEngine }) {
  usePlayedVoices(engine)
  useClientAudio(engine)
  useSpeakers(engine)
  useMicrophone(engine)
  return null
}

/** Of all tabs. The main process sends nothing of those whose speakers are off. */
function usePlayedVoices(engine: WebAudioOpusEngine): void {
  useEffect(
    () =>
      brondalOn('voice.framesReceived', (frames) => {
        for (const { connectionId, clientId, codec, data } of frames)
          if (PLAYED_CODECS.includes(codec))
            engine.playFrame(voicePlaybackClientId(connectionId, clientId), data)
      }),
    [engine],
  )
}

/** How people have set those whom they see. Whoever has got the client id of somebody else sounds as they come. */
function useClientAudio(engine: WebAudioOpusEngine): void {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  // While the tree is empty, the shown server has not been read, and an empty clientAudio says
  // nothing about its people. Applying it would turn muted people on again.
  const isRead = useClientStore(({ tree }) => tree.length > 0)
  const clientAudio = useClientStore((state) => state.clientAudio)
  // What the engine was last told, by connection. It outlives a change of tabs, so coming back
  // compares with that server's own settings.
  const applied = useRef(new Map<string, ClientAudio>()).current

  useEffect(() => {
    if (!connectionId || !isRead) return
    const before = applied.get(connectionId) ?? {}
    applied.set(connectionId, clientAudio)
    // Takes the ids of both, so that whoever has lost their entry is set back to the default: with
    // 5 muted before and no entry now, 5 is heard again.
    for (const clientId of Object.keys({ ...before, ...clientAudio })) {
      // Compares by identity, so a changed entry has to be a new object.
      if (before[clientId] === clientAudio[clientId]) continue
      const { muted, volume, latencyMs } = clientAudio[clientId] ?? DEFAULT_CLIENT_AUDIO
      const playbackId = voicePlaybackClientId(connectionId, Number(clientId))
      engine.setClientMuted(playbackId, muted)
      engine.setClientVolume(playbackId, volume)
      engine.setClientLatencyMs(playbackId, latencyMs)
    }
  }, [engine, applied, connectionId, isRead, clientAudio])
}

function useSpeakers(engine: WebAudioOpusEngine): void {
  const chosenId = useClientStore(({ voiceState }) => voiceState.outputDeviceId)
  const deviceId = useBrowserDevice(chosenId, 'outputDeviceName', refreshBrowserOutputSink)
  const masterVolume = useSetting('brondal.settings.audio.masterVolume')

  useEffect(() => engine.setMasterVolume(masterVolume), [engine, masterVolume])
  useEffect(() => {
    // Where it does not open, the last one stays.
    if (deviceId !== undefined) engine.setOutputDevice(deviceId).catch(() => {})
  }, [engine, deviceId])
}

/** Whether anybody hears it is up to the main process, too: it knows who holds a key. */
function useMicrophone(engine: WebAudioOpusEngine): void {
  const isConnected = useClientStore(({ connectionState }) => connectionState === 'connected')
  const { inputDeviceId, voiceActivation, activationThreshold, muted, micElsewhereActive } = useClientStore(
    (state) => state.voiceState,
  )
  const deviceId = useBrowserDevice(inputDeviceId, 'inputDeviceName', findBrowserInputId)
  // Being muted does not count while micElsewhereActive is set.
  const isMuted = muted && !micElsewhereActive

  useEffect(() => {
    if (!isConnected || deviceId === undefined) return
    // What this returns is the effect's cleanup: a new device, mute state or threshold ends the
    // run before and starts another.
    return keepSpeaking(engine, { deviceId, muted: isMuted, voiceActivation, activationThreshold })
  }, [engine, isConnected, deviceId, isMuted, voiceActivation, activationThreshold])
}
