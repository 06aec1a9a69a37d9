import { createSocket, type RemoteInfo } from 'node:dgram'
import { once } from 'node:events'
import { MOST_BYTES } from '@brondal/voice-link/datagrams/seal.ts'
import { canSendManyAtOnce, type Family, openManySender, type Place } from './many-at-once.ts'

export type UdpSocket = Awaited<ReturnType<typeof openUdpSocket>>
/** Where somebody is, in the form that sends fastest. */
export type Address = Place & { record: Buffer | undefined }

const WANTED_BUFFER_BYTES = 4 * 1024 * 1024

/** Fails when the port is taken. */
export async function openUdpSocket(
  family: Family,
  place: Place,
  hear: (datagram: Buffer, from: RemoteInfo) => void,
) {
  const sender = canSendManyAtOnce ? openManySender(family, place) : undefined
  const socket = createSocket({
    type: family,
    lookup: (address, _, found) => found(null, address, family === 'udp6' ? 6 : 4),
  })
  socket.on('message', hear)
  // With an open socket it listens at once.
  const listening = once(socket, 'listening')
  socket.bind(sender ? { fd: sender.fd } : place)
  await listening
  // Somebody out there cannot be reached any more.
  socket.on('error', () => {})
  // The system gives as much as it allows.
  socket.setRecvBufferSize(WANTED_BUFFER_BYTES)
  socket.setSendBufferSize(WANTED_BUFFER_BYTES)
  let room = Buffer.alloc(0)

  return {
    addressOf: ({ address, port }: Place): Address => ({
      address,
      port,
      record: sender?.systemAddress({ address, port }),
    }),
    /** Where the next datagram is written. It leaves with `send`, or at the latest with `flush`. */
    room: () => (room = sender?.room() ?? Buffer.allocUnsafe(MOST_BYTES)),
    send(bytes: number, { address, port, record }: Address): void {
      if (sender) sender.send(bytes, record!)
      else socket.send(room, 0, bytes, port, address)
    },
    flush: () => sender?.flush(),
  }
}
