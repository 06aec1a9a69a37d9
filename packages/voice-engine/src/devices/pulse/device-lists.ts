import type { AudioDevice, AudioDevices } from '../../device.ts'
import { askAgain } from './ask-again.ts'
import { type Address, callback, isMonitor, pa, readEndpoint, readServer, release, TELLS } from './library.ts'

export const INPUT_PREFIX = 'ma-pulse-in:'
export const OUTPUT_PREFIX = 'ma-pulse-out:'

/** Sinks, sources, and which of them are the defaults. */
const CHANGES = 0x0001 | 0x0002 | 0x0080
/** What the server offers for want of a device. Nobody hears it. */
const NO_DEVICE = 'auto_null'

type Endpoint = ReturnType<typeof readEndpoint>

/** The devices of a server. */
export function followDevices(context: Address, devicesChanged: (devices: AudioDevices) => void) {
  let sinks: Endpoint[] = []
  let sources: Endpoint[] = []
  let defaults: ReturnType<typeof readServer> | null = null
  let answer: AudioDevices | null = null
  let positions = new Map<string, number[]>()

  const tellServer = callback(TELLS.server, (server: Address | null) => {
    defaults = server ? readServer(server) : null
  })
  const tellSink = callback(TELLS.endpoint, (sink: Address, isLast) => {
    if (!isLast) sinks.push(readEndpoint(sink))
  })
  const tellSource = callback(TELLS.endpoint, (source: Address, isLast) => {
    if (!isLast) return void sources.push(readEndpoint(source))
    questions.noteAnswer()
    positions = new Map(sinks.map(({ name, channels }) => [name, positionsOf(channels)]))
    // What the speakers play is a source as well, but nobody speaks there.
    const microphones = sources.filter((source) => !isMonitor(source))
    answer = {
      inputs: toDevices(INPUT_PREFIX, microphones, [process.env.PULSE_SOURCE, defaults?.defaultSource]),
      outputs: toDevices(OUTPUT_PREFIX, sinks, [process.env.PULSE_SINK, defaults?.defaultSink]),
      recordsSpeakers: microphones.length === 0 && sources.length > 0,
    }
  })
  const questions = askAgain(context, CHANGES, () => {
    sinks = []
    sources = []
    release(pa.context_get_server_info(context, tellServer.at, null))
    release(pa.context_get_sink_info_list(context, tellSink.at, null))
    release(pa.context_get_source_info_list(context, tellSource.at, null))
  })

  return {
    turn(nowMs: number): void {
      // Not in the middle of the library's call: whoever hears of it may close everything.
      if (answer) devicesChanged(answer)
      answer = null
      questions.turn(nowMs)
    },
    /** Where the speakers of a sink stand. */
    speakersOf: (sink: string) => positions.get(sink) ?? [],
    waitsSince: questions.waitsSince,
    close(): void {
      questions.close()
      for (const { free } of [tellServer, tellSink, tellSource]) free()
    },
  }
}

const positionsOf = ({ count, positions }: Endpoint['channels']) => [...positions.slice(0, count)]

/** The default is the first of the wanted ones that is there. */
function toDevices(prefix: string, all: Endpoint[], wanted: (string | null | undefined)[]): AudioDevice[] {
  const endpoints = all.filter(({ name }) => name !== NO_DEVICE)
  const defaultName = wanted.find((wantedName) => endpoints.some(({ name }) => name === wantedName))
  return endpoints.map(({ name, description }) => ({
    id: prefix + name,
    name: description || name,
    driver: 'PulseAudio',
    isDefault: name === defaultName,
  }))
}
