import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { listeners } from '../application/listeners.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type { Speaking } from './speaking.ts'

/** The sound devices serve one tab at a time: the one that people speak in, else one to listen to. */
export function createServedTab({ connection, service }: Speaking) {
  const onVoiceRebound = listeners()
  let lastTabId: string | null = null
  let lastClient: NativeProtocolClient | null = null

  function servedSession() {
    const tabId = connection.getVoiceBindConnectionId()
    const session = tabId ? connection.trySession(tabId) : null
    return session?.model.state === 'connected' ? session : null
  }
  const servedClient = () => servedSession()?.model.client ?? null
  function isServingTab(): boolean {
    const handle = servedClient()?.getNativeHandle() as Partial<VoiceConnection> | undefined
    return !!handle && !!service.getSharedNativeVoice()?.isAttachedTo(handle as VoiceConnection)
  }

  /** Something has changed in the tabs. Whoever must not be heard any more is silent when this returns. */
  async function syncVoiceBindAfterStateChange(): Promise<void> {
    const tabId = connection.getVoiceBindConnectionId()
    // Whoever holds the key is speaking on the server before.
    if (tabId !== lastTabId) service.releasePtt()
    service.endPttDelay()
    lastTabId = tabId
    if (servedClient() !== lastClient) service.dropUnresolvedClientLocalAudio()
    await service.syncNativeSend()
    const client = servedClient()
    if (client === lastClient || !isServingTab()) return
    lastClient = client
    service.pushClientLocalAudio()
    service.reapplyPluginClientAudio()
    service.showRecording()
    onVoiceRebound.tell()
  }

  connection.onAudioStateChanged(() => {
    // Away includes it.
    const { outputMuted } = connection.getActiveAudioState()
    if (outputMuted || !connection.getTransmitConnectionId()) service.stopTransmitSound()
    void syncVoiceBindAfterStateChange()
    service.broadcastState()
  })
  connection.onActiveConnectionChanged(() => {
    void syncVoiceBindAfterStateChange()
    service.broadcastState()
  })
  connection.onSessionConnected((connectionId) => {
    service.broadcastState()
    if (connectionId !== connection.getVoiceBindConnectionId()) return
    // Of those who were there before us, the server tells only now.
    service.rewarmNativeVoiceClients()
    service.pushClientLocalAudio()
  })

  return { servedSession, isServingTab, onVoiceRebound }
}
