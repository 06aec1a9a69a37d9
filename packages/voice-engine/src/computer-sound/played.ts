import { PRODUCT } from '@brondal/shared/product.ts'
import { askAgain } from '../devices/pulse/ask-again.ts'
import {
  type Address,
  callback,
  pa,
  readEndpoint,
  readPlayedStream,
  release,
  TELLS,
} from '../devices/pulse/library.ts'

/** What a program plays, and the name of the sink it plays on. */
export type Played = { index: number; sink: string }

/** Sinks, and what plays on them. */
const CHANGES = 0x0001 | 0x0004
const NOBODY = 0xffffffff

/** All that other programs play. */
export function followPlayed(context: Address, changed: (played: Played[]) => void) {
  let sinks = new Map<number, string>()
  let streams: { index: number; sink: number }[] = []
  let answer: Played[] | null = null

  const tellSink = callback(TELLS.endpoint, (sink: Address, isLast) => {
    if (isLast) return
    const { index, name } = readEndpoint(sink)
    sinks.set(index, name)
  })
  const tellStream = callback(TELLS.endpoint, (stream: Address, isLast) => {
    if (!isLast) {
      const played = readPlayedStream(stream)
      if (isOfOthers(played)) streams.push(played)
      return
    }
    questions.noteAnswer()
    answer = streams.flatMap(({ index, sink }) => {
      const name = sinks.get(sink)
      return name ? { index, sink: name } : []
    })
  })
  const questions = askAgain(context, CHANGES, () => {
    sinks = new Map()
    streams = []
    release(pa.context_get_sink_info_list(context, tellSink.at, null))
    release(pa.context_get_sink_input_info_list(context, tellStream.at, null))
  })

  return {
    turn(nowMs: number): void {
      if (answer) changed(answer)
      answer = null
      questions.turn(nowMs)
    },
    waitsSince: questions.waitsSince,
    close(): void {
      questions.close()
      tellSink.free()
      tellStream.free()
    },
  }
}

/** Whoever hears what we play would hear the channel's voices twice, and people their own. */
function isOfOthers({ client, properties }: ReturnType<typeof readPlayedStream>): boolean {
  const property = (name: string): string | null => pa.proplist_gets(properties, name)
  // The sound server itself passes on what it has from programs, such as from one device to several.
  if (client === NOBODY || property('node.link-group')) return false
  // Our Chromium bears our name (chromium/launch.ts of the shell). ALSA gives us one of its own.
  const names = [property('application.id'), property('application.name')]
  return !names.includes(PRODUCT.name) && property('application.process.id') !== String(process.pid)
}
