import type { RemoteInfo } from 'node:dgram'
import { parentPort, receiveMessageOnPort } from 'node:worker_threads'
import { outlastFaults } from '@brondal/threads/outlast-faults.ts'
import { connectPort } from '@brondal/threads/port.ts'
import type { Client, Speaker } from './client.ts'
import { createClientLine } from './client-line.ts'
import { createDelivery } from './delivery.ts'
import { createHall } from './hall.ts'
import { createLines } from './lines.ts'
import type { Presence, VoiceThread, VoiceThreadNews } from './messages.ts'
import { createEars, createSpeaker } from './speaker.ts'
import { openUdpSocket, type UdpSocket } from './udp-socket.ts'

// Passes on what people say, so that it never waits for the main thread. start.ts starts it.

const clients = new Map<number, { client: Client; speaker: Speaker }>()
let socket: UdpSocket | undefined
let opening = Promise.resolve()

const { tell, ask } = connectPort<VoiceThreadNews>(parentPort!, {
  listen(family, place) {
    opening = openUdpSocket(family, place, receive).then(
      (opened) => {
        socket = opened
      },
      ({ message }) =>
        tell.logged(`UDP port ${place.port} cannot be used, so all voice goes by TCP: ${message}`),
    )
  },

  client_changed(id, presence) {
    const { client } = clients.get(id) ?? meet(id, presence)
    hall.place(client, presence, performance.now())
  },

  client_left(id) {
    const client = clients.get(id)?.client
    if (!client) return
    clients.delete(id)
    hall.leave(client)
    lines.remove(client)
    client.line = undefined
  },

  async connect_line(id, keys) {
    await opening
    const known = clients.get(id)
    if (!known || !socket) return
    const { stream, lately } = delivery
    known.client.line = createClientLine(known.client, known.speaker, keys, { socket, stream, lately })
    lines.add(known.client, keys)
  },

  crowd_changed: (people) => hall.setCrowd(people),

  hear(id, body, isWhisper) {
    const speaker = clients.get(id)?.speaker
    if (isWhisper) speaker?.whisper(Buffer.from(body.buffer), performance.now(), false)
    else speaker?.speak(Buffer.from(body.buffer), performance.now(), false)
  },
  play: (id, body) => clients.get(id)?.speaker.play(Buffer.from(body.buffer), performance.now()),
} satisfies VoiceThread)

const hall = createHall()
const earsOf = createEars()
const sendAll = () => socket?.flush()
const lines = createLines(tell.measured, sendAll)
const delivery = createDelivery({ sendAll, watch: lines.watch, passOn: tell.pass_on })

/** What the main thread has said comes first: whoever has just left a channel is not heard there any more. */
function receive(datagram: Buffer, from: RemoteInfo): void {
  for (let news = receiveMessageOnPort(parentPort!); news; news = receiveMessageOnPort(parentPort!)) {
    parentPort!.emit('message', news.message)
  }
  lines.receive(datagram, from)
}

function meet(id: number, presence: Presence) {
  const client: Client = { id, presence, cameAt: 0, line: undefined }
  const speaker = createSpeaker(client, {
    earsOf,
    mayTalk: hall.mayTalk,
    audienceOf: hall.audienceOf,
    async findWhisperListeners(_, targets) {
      const ids = await ask.find_whisper_listeners(id, new Uint8Array(targets))
      return new Set(ids.flatMap((listener) => clients.get(listener)?.client ?? []))
    },
    whisperedToNobody: () => tell.whispered_to_nobody(id),
    spoke: () => tell.spoke(id),
    pass: delivery.pass,
  })
  const known = { client, speaker }
  clients.set(id, known)
  return known
}

outlastFaults((fault) => tell.logged(`fault in the voice thread: ${fault}`))
