import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { isIP } from 'node:net'
import { IceUdpMuxListener, PeerConnection, Video } from 'node-datachannel'
import type { Secrets } from './page-description.ts'

// The only file that knows the library. It connects to pages and encrypts, and knows nothing of what passes through.

/** The encrypted connection to one page. */
type Transport = {
  /** How the page gets to know this end. */
  secrets: Secrets
  send(packet: Buffer): void
  close(): void
}

type TransportHandlers = {
  opened(): void
  received(packet: Buffer): void
}

export type Port = {
  port: number
  connect(page: Secrets, handlers: TransportHandlers): Transport
}

/** One port for all pages, or any free one where another program has it. */
export async function openPort(host: string, wantedPort: number): Promise<Port> {
  const port = await freePort(host, wantedPort)
  const bindAddress = isWildcard(host) ? undefined : host
  // Holds the port while nobody is connected.
  const holder = new IceUdpMuxListener(port, bindAddress)

  return {
    port,
    connect(page, { opened, received }) {
      const connection = new PeerConnection('page', {
        iceServers: [],
        bindAddress,
        enableIceUdpMux: true,
        portRangeBegin: holder.port(),
        portRangeEnd: holder.port(),
        disableAutoNegotiation: true,
        forceMediaTransport: true,
      })
      // It is told of a single section. So it hands out whatever the page sends, and sends whatever it gets.
      const section = new Video('0', 'SendRecv')
      section.addVP8Codec(120)
      const track = connection.addTrack(section)
      track.onOpen(withoutThrowing(opened))
      track.onMessage(withoutThrowing(received))
      connection.setRemoteDescription(offerOf(page), 'offer')
      connection.setLocalDescription('answer')
      return {
        secrets: secretsIn(connection.localDescription()?.sdp ?? ''),
        send(packet) {
          try {
            if (track.isOpen()) track.sendMessageBinary(packet)
          } catch {
            // The encryption takes no repeat of a packet from too long ago. To the page it is one more that got lost.
          }
        },
        close() {
          // Its listeners would keep all that is known of the page.
          track.close()
          connection.close()
        },
      }
    },
  }
}

/** What a listener of the library throws ends the process at once. Thrown a moment later, it is a fault to be logged. */
function withoutThrowing<Heard extends unknown[]>(listener: (...heard: Heard) => void) {
  return (...heard: Heard): void => {
    try {
      listener(...heard)
    } catch (error) {
      queueMicrotask(() => {
        throw error
      })
    }
  }
}

async function freePort(host: string, wanted: number): Promise<number> {
  for (const port of [wanted, 0]) {
    const socket = createSocket(isIP(host) === 6 ? 'udp6' : 'udp4')
    try {
      socket.bind(port, host)
      await once(socket, 'listening')
      return socket.address().port
    } catch {
      // Another program has it.
    } finally {
      socket.close()
    }
  }
  throw new Error(`No UDP port can be used on ${host}`)
}

const isWildcard = (host: string) => host === '0.0.0.0' || host === '::'

function offerOf({ iceName, icePassword, fingerprint }: Secrets): string {
  return [
    'v=0',
    'o=- 1 1 IN IP4 127.0.0.1',
    's=-',
    't=0 0',
    'a=group:BUNDLE 0',
    'm=video 9 UDP/TLS/RTP/SAVPF 120',
    'c=IN IP4 0.0.0.0',
    'a=mid:0',
    'a=sendrecv',
    'a=rtcp-mux',
    'a=setup:actpass',
    `a=ice-ufrag:${iceName}`,
    `a=ice-pwd:${icePassword}`,
    `a=fingerprint:${fingerprint}`,
    'a=rtpmap:120 VP8/90000',
    '',
  ].join('\r\n')
}

function secretsIn(description: string): Secrets {
  const named = (name: string) => new RegExp(`^a=${name}:(.*?)\\r?$`, 'm').exec(description)?.[1] ?? ''
  return {
    iceName: named('ice-ufrag'),
    icePassword: named('ice-pwd'),
    fingerprint: named('fingerprint'),
  }
}
