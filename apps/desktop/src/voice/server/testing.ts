/*
 * Puts a connected session around an opened test voice, with a made-up client and the followers of
 * the application wired to it. A test acts through it as the server, by telling commands or
 * letting people talk, and then reads how many milliseconds were heard or what was logged. Packets
 * go in through hear, and what comes out is counted at the ears of the pulse. Callers must have
 * fake timers on, since talk and run advance them to let time pass.
 */
import { loudness, tone } from '@brondal/voice-engine/testing/sounds.ts'
import { createFarSpeaker } from '@brondal/voice-engine/testing/speech.ts'
import { vi } from 'vitest'
import { createClientEvents } from '../../protocol/client-events.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { SessionCore } from '../../session/core.ts'
import { createFollowers } from '../../session/followers.ts'
import { clearRemoteState } from '../../session/leaving/reset.ts'
import { setState } from '../../session/state.ts'
import { listenTo } from '../../session/staying/client-events.ts'
import { hearNews } from '../../session/staying/hear-news.ts'
import { createTestClient, type TestAnswer } from '../../session/testing.ts'
import { FOLLOWERS } from '../../subjects.ts'
import { openTestVoice } from '../testing.ts'
import { followVoices } from './follow.ts'

const OWN_ID = 1
const OWN_CHANNEL = 1n

/** Ada's evening: a server that says what the test wants, and all that she hears of it. Its time passes with fake timers. */
export async function openEvening(answer?: TestAnswer) {
  const opened = await openTestVoice()
  const { voice, connections, pulse, hear, sent } = opened

  // Replaced at each connect, so talk emits to the listeners of the newest client and not to those
  // of an earlier one.
  let events = createClientEvents(console)
  async function connect(serverId = 'home') {
    clearRemoteState(session)
    events = createClientEvents(console)
    const handle = {
      _voice_connection: { connect_audio() {}, lines_read: 0 },
      current_ping: () => 12_000,
      statistics: () => ({ voice_bytes_received: 0, voice_bytes_send: 0 }),
    }
    const client = Object.assign(createTestClient({ id: OWN_ID, answer }), {
      on: events.on,
      getClientInitOptions: () => ({}) as never,
      getNativeHandle: () => handle as never,
    })
    listenTo(session, client)
    const serverInfo = { uniqueId: serverId, address: '' } as typeof model.serverInfo
    Object.assign(model, { client, serverInfo, ownChannelId: OWN_CHANNEL })
    setState(session, 'connected')
    // Told last, when the model and the state already describe the new connection for whoever
    // listens.
    await session.tab.connected.tell()
  }
  // Not awaited yet. The session has to be taken from active() first, so that its followers and
  // its service.connect are in place before the attempt goes on.
  const connecting = connections.connect({ address: '127.0.0.1', nickname: 'Ada' })
  const session = connections.active() as SessionCore
  const { model } = session
  // As the application follows its servers.
  session.followers = createFollowers(() => session, [...FOLLOWERS, followVoices(() => voice)])
  session.service.connect = async () => {
    await connect()
    return 'connected'
  }
  await connecting

  const far = createFarSpeaker(OWN_ID, tone(440))
  // Encoded once and then repeated by talk: 50 packets of 20 ms make one second of tone.
  const speech = Array.from({ length: 50 }, (_, count) => far.say(count).data)
  let heardMs = 0
  pulse.ears.sound = (block) => {
    // A block counts as 10 ms, and only above this loudness, so near silence adds nothing.
    if (loudness(block) > 0.05) heardMs += 10
  }

  /** These people talk for a while, and then it is silent. Answers how long something was heard. */
  async function talk(clientIds: number[], durationMs: number, { isWhisper = false } = {}): Promise<number> {
    heardMs = 0
    // Packet numbers follow the clock and do not start at 0 for each talk. With the clock at 1000,
    // a talk of 100 ms sends the numbers 50 to 55.
    const from = Math.ceil(pulse.clock.now() / 20)
    for (let at = 0; at * 20 <= durationMs; at += 1) {
      // An empty packet ends the speech. It is reached only if the duration is a multiple of 20:
      // 100 ends with one, 110 stops after the packet at 100 without it.
      const data = at * 20 === durationMs ? new Uint8Array() : speech[at % speech.length]!
      for (const clientId of clientIds) {
        // The count wraps within 16 bits, so 65535 is followed by 0.
        hear({ clientId, codec: 4, isWhisper, count: (from + at) & 0xffff, data, road: 'datagram' })
        if (at % 5 === 0) events.emit('voiceHeard', { clientId, isWhisper })
      }
      await run(20)
    }
    // Another second passes after the last packet, so that sound still on its way is counted
    // before the answer.
    await run(1000)
    return heardMs
  }

  const run = (durationMs: number) => vi.advanceTimersByTimeAsync(durationMs)

  /** What the server says. */
  function tell(command: string, row: NotifyRow): void {
    hearNews(session, command, row)
  }

  return {
    ...opened,
    session,
    model,
    connect,
    talk,
    run,
    tell,
    /** What people read of their voice. */
    log: () => sent('connection.eventLogged').map(({ text }) => text),
    /** Somebody comes into view. */
    enter(clientId: number, uniqueId: string, channelId = OWN_CHANNEL) {
      const row = { clid: `${clientId}`, ctid: `${channelId}`, client_unique_identifier: uniqueId }
      tell('notifycliententerview', { ...row, client_nickname: uniqueId })
    },
  }
}
