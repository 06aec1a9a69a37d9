import type { TLSSocket } from 'node:tls'
import { isDeepStrictEqual } from 'node:util'
import { commandName, decodeCommand, encodeCommand } from '@brondal/voice-link/command-text.ts'
import { connectionMark } from '@brondal/voice-link/encryption.ts'
import { type Link, openLink } from '@brondal/voice-link/link.ts'
import { openDatagrams } from './datagrams.ts'
import { watchLine } from './line-watch.ts'
import type { ServerAddress, ServerFigures, ServerNews, ServerOrders } from './messages.ts'
import { createNews } from './news.ts'
import { openSocket } from './open-socket.ts'
import { paceSocket } from './pace.ts'
import { createVoices } from './voices.ts'

/** Servers send long lists in pieces. All that a frame holds is read at once, while everybody else waits. */
const MOST_BYTES_PER_FRAME = 64 * 1024
/** What reading something costs beyond its length, in the bytes that could be read meanwhile. */
const PRICE = { word: 32, row: 512, voice: 256 }
const MEASURE_EVERY_MS = 1000
/** A server that is there gives a sign of life twice as often. */
const DEAD_AFTER_MS = 10_000

/** The connection to one server, from the first byte to the last. */
export function openServer(address: ServerAddress, main: ServerNews, gone: () => void): ServerOrders {
  const news = createNews()
  const voices = createVoices({ main, news, send })
  let socket: TLSSocket | undefined
  let link: Link | undefined
  let datagrams: ReturnType<typeof openDatagrams> | undefined
  let watch: ReturnType<typeof watchLine> | undefined
  let measured: ServerFigures | undefined
  let measuring: NodeJS.Timeout | undefined

  function send(frame: Buffer, isEnd: boolean): void {
    if (!datagrams) return
    datagrams.say(frame, isEnd)
    voices.setSpeechSize(datagrams.speechSize)
    measureSoon()
  }

  /** Without traffic there is nothing new. */
  function measureSoon(): void {
    if (link && !socket?.destroyed) measuring ??= setTimeout(measure, MEASURE_EVERY_MS, link)
  }

  function measure({ pingMs, traffic }: Link): void {
    measuring = undefined
    const figures = {
      pingMs,
      voiceBytesReceived: traffic.received.speech.bytes,
      voiceBytesSent: traffic.sent.speech.bytes,
    }
    if (isDeepStrictEqual(figures, measured)) return
    measured = figures
    main.measured(figures)
  }

  const close = openSocket(address, (failure, opened) => {
    socket = opened
    if (socket) link = serve(socket)
    main.connected(failure, socket?.remoteAddress)
    if (failure) gone()
  })

  function serve(socket: TLSSocket): Link {
    const mark = connectionMark(socket)
    const pay = paceSocket(socket, news.isBehind)
    socket.on('data', measureSoon)

    function hearStream(body: Buffer, isWhisper: boolean): void {
      pay(body.length + PRICE.voice)
      datagrams?.heardByStream()
      voices.heard(body, isWhisper, 'stream')
    }

    const link = openLink(
      socket,
      {
        command(line, later) {
          const name = commandName(line)
          // Signing a challenge that was made for another connection would lend our identity to this server.
          if (name === 'handshakeidentityproof' && !decodeCommand(line).rows[0]?.message?.endsWith(mark)) {
            socket.destroy()
            return
          }
          watch?.hears()
          const price = priceOf(line)
          pay(price)
          if (name === 'initserver') datagrams?.begin()
          const leaving = name === 'notifyclientleftview' ? clientIdsOf(line) : []
          const tell = () => main.command(line)
          const number = news.addLine({ characters: line.length, price, leaving, tell, taken: later() })
          for (const clientId of leaving) voices.left(clientId, number)
        },
        voice: (body) => hearStream(body, false),
        whisper: (body) => hearStream(body, true),
        closed(reason) {
          clearTimeout(measuring)
          const change = watch?.end()
          datagrams?.close()
          voices.close()
          news.add(() => {
            main.disconnected(change ?? reason)
            gone()
          })
        },
      },
      () => MOST_BYTES_PER_FRAME,
    )
    datagrams = openDatagrams(socket, link, (body, isWhisper) => {
      voices.heard(body, isWhisper, 'datagram')
      measureSoon()
    })
    watch = watchLine(
      socket,
      { stream: link, datagrams },
      {
        silenceChanged: (...silence) => news.add(() => main.silence_changed(...silence)),
        lost: () => socket.destroy(),
      },
    )
    return link
  }

  return {
    send_command: (line) => link?.sendCommand(line),
    send_voice: voices.send_voice,
    hear_voices: voices.hear_voices,
    connect_audio: voices.connect_audio,
    lines_read: news.linesRead,
    leave(farewell) {
      news.stopReading()
      // A goodbye over a dead line arrives once people are back, and others would believe that they have left.
      if (link && link.silentMs > DEAD_AFTER_MS) return close()
      link?.sendCommand(encodeCommand('clientdisconnect', [{ reasonmsg: farewell }]))
      link?.end()
    },
    destroy() {
      news.stopReading()
      close()
    },
  }
}

function priceOf(line: string): number {
  let price = line.length + PRICE.word + PRICE.row
  for (let at = 0; at < line.length; at += 1) {
    if (line[at] === ' ') price += PRICE.word
    else if (line[at] === '|') price += PRICE.row
  }
  return price
}

function clientIdsOf(line: string): number[] {
  return decodeCommand(line).rows.map(({ clid = '' }) => Number.parseInt(clid, 10))
}
