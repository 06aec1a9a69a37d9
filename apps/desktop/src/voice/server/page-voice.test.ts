import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { openTestRegistry } from '../../connections/testing.ts'
import type { SessionCore } from '../../session/core.ts'
import type { Session } from '../../session/session.ts'
import { openTestSession } from '../../session/test-session.ts'
import { setClientLocalAudio } from '../client-audio.ts'
import { openTestVoice } from '../testing.ts'
import { playInPage, sendVoiceFrame } from './page-voice.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => false }))
afterEach(() => vi.restoreAllMocks())

/** Nobody hears what a busy machine has held up for half a second. So it is said until somebody has heard it. */
async function repeat(say: () => void, check: () => void): Promise<void> {
  say()
  const saying = setInterval(say, 100)
  await soon(check).finally(() => clearInterval(saying))
}

test('what a page says goes to the channel, or to those alone whom it is for', async () => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  const server = await startVoiceServer()
  onTestFinished(server.close)
  const registry = openTestRegistry()
  onTestFinished(registry.close)
  const heard = new Set<string>()
  const join = async (name: string) => {
    const { session, service, connect } = openTestSession(name)
    service.onIncomingVoice(({ data }) => heard.add(`${name} ${data.join()}`))
    await connect(server.port)
    onTestFinished(() => void service.disconnect())
    return session
  }
  const bert = await join('Bert')
  const cara = await join('Cara')
  const caraId = cara.service.ownClientId()
  const tabId = await registry.enter(server)
  const { model, service } = registry.connections.trySession(tabId) as SessionCore
  await soon(() => expect(service.ownClientCanTalk()).toBe(true))

  const { voice } = await openTestVoice(registry)
  const frame = (byte: number) => ({ codec: 4, data: Uint8Array.of(byte) })
  const whispersTo = ({ model }: Session) => !!model.clientVisualState.get(service.ownClientId())?.whispering
  await repeat(
    () => sendVoiceFrame(voice, frame(1), { clientIds: [caraId], channelIds: [] }),
    () => expect([bert, cara].map(whispersTo)).toEqual([false, true]),
  )
  await repeat(
    () => {
      sendVoiceFrame(voice, frame(2), 'channel')
      sendVoiceFrame(voice, frame(3), { clientIds: [], channelIds: [Number(model.ownChannelId)] })
      expect(service.isOwnTalking()).toBe(true)
    },
    () => expect([...heard].toSorted()).toEqual(['Bert 2', 'Bert 3', 'Cara 1', 'Cara 2', 'Cara 3']),
  )

  registry.connections.setActiveInputMuted(true)
  sendVoiceFrame(voice, frame(4), 'channel')
  registry.connections.setActiveInputMuted(false)
  await repeat(
    () => sendVoiceFrame(voice, frame(5), 'channel'),
    () => expect(heard).toContain('Bert 5'),
  )
  expect(heard).not.toContain('Bert 4')
})

test('of somebody turned off, the page gets nothing', async () => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  const server = await startVoiceServer()
  onTestFinished(server.close)
  const { voice, connections, enter } = await openTestVoice()
  const tabId = await enter(server)
  const play = vi.fn()
  playInPage(voice, play)
  setClientLocalAudio(voice, { clientId: 5, muted: true }, connections.trySession(tabId))
  for (const clientId of [5, 6])
    connections.onIncomingVoice.tell({ connectionId: tabId, clientId, codec: 4, data: Uint8Array.of(1) })
  await soon(() => expect(play.mock.calls).toMatchObject([[[{ clientId: 6 }]]]))
})
