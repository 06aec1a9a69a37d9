import koffi from 'koffi'

// Linux sends many datagrams in one call, which costs a fraction. Only the socket is opened here: Node reads it.

const AT_ONCE = 64
const ROOM_BYTES = 1280
const AF = { udp4: 2, udp6: 10 } as const
const SOCK_DGRAM = 2
const SOCK_FLAGS = 0o2004000
const MSG_DONTWAIT = 0x40
const ADDRESS_BYTES = 28
/** The system's msghdr, and the number of bytes that have been sent. */
const MESSAGE_BYTES = 64
const MESSAGE = { address: 0, addressBytes: 8, pieces: 16, pieceCount: 24 }
const PIECE_BYTES = 16

export type Family = keyof typeof AF
export type Place = { address: string; port: number }

/** Only there the records above look like this. */
export const canSendManyAtOnce = process.platform === 'linux' && ['x64', 'arm64'].includes(process.arch)

export function openManySender(family: Family, place: Place) {
  const c = koffi.load(null)
  const close = c.func('int close(int socket)')
  const sendmmsg = c.func('int sendmmsg(int socket, void *messages, unsigned int count, int flags)')
  const inet_pton = c.func('int inet_pton(int family, const char *text, void *address)')
  const if_nametoindex = c.func('unsigned int if_nametoindex(const char *name)')

  const fd: number = c.func('int socket(int family, int type, int protocol)')(
    AF[family],
    SOCK_DGRAM | SOCK_FLAGS,
    0,
  )
  const own = systemAddress(place)
  if (fd < 0 || c.func('int bind(int socket, void *address, unsigned int bytes)')(fd, own, own.length) < 0) {
    const isTaken = koffi.errno() === koffi.os.errno.EADDRINUSE
    if (fd >= 0) close(fd)
    throw new Error(isTaken ? 'the port is taken' : `error ${koffi.errno()} of the system`)
  }

  // The system reads these by their addresses, so they stay where they are.
  const memory = Buffer.from(
    new ArrayBuffer(AT_ONCE * (ROOM_BYTES + ADDRESS_BYTES + 4 + MESSAGE_BYTES + PIECE_BYTES)),
  )
  let taken = 0
  const take = (bytes: number) => {
    taken += bytes
    return memory.subarray(taken - bytes, taken)
  }
  const messages = take(AT_ONCE * MESSAGE_BYTES)
  const slots = Array.from({ length: AT_ONCE }, (_, at) => {
    const message = messages.subarray(at * MESSAGE_BYTES, (at + 1) * MESSAGE_BYTES)
    const piece = take(PIECE_BYTES)
    const address = take(ADDRESS_BYTES + 4)
    const room = take(ROOM_BYTES)
    message.writeBigUInt64LE(koffi.address(address), MESSAGE.address)
    message.writeUInt32LE(own.length, MESSAGE.addressBytes)
    message.writeBigUInt64LE(koffi.address(piece), MESSAGE.pieces)
    message.writeUInt32LE(1, MESSAGE.pieceCount)
    piece.writeBigUInt64LE(koffi.address(room), 0)
    return { piece, address, room }
  })
  let ready = 0

  /** As the system writes it: the family, the port and the address. */
  function systemAddress({ address, port }: Place): Buffer {
    const record = Buffer.alloc(family === 'udp4' ? 16 : ADDRESS_BYTES)
    const [text = '', device] = address.split('%')
    record.writeUInt16LE(AF[family], 0)
    record.writeUInt16BE(port, 2)
    inet_pton(AF[family], text, record.subarray(family === 'udp4' ? 4 : 8))
    if (device) record.writeUInt32LE(if_nametoindex(device), 24)
    return record
  }

  /** What finds no room in the system's hands is lost: voice that waits is worth nothing. */
  function flush(): void {
    for (let sent = 0; sent < ready; ) {
      const count = sendmmsg(fd, messages.subarray(sent * MESSAGE_BYTES), ready - sent, MSG_DONTWAIT)
      if (count <= 0 && koffi.errno() === koffi.os.errno.EAGAIN) break
      // One that cannot be sent keeps back the others.
      sent += Math.max(1, count)
    }
    ready = 0
  }

  return {
    fd,
    systemAddress,
    room: () => slots[ready]!.room,
    send(bytes: number, to: Buffer): void {
      const { piece, address } = slots[ready]!
      piece.writeUInt32LE(bytes, 8)
      address.set(to)
      ready += 1
      if (ready === AT_ONCE) flush()
    },
    flush,
  }
}
