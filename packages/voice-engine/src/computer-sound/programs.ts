import type { Block, Stream } from '../device.ts'
import { stayConnected } from '../devices/pulse/stay-connected.ts'
import { openInputStream } from '../devices/pulse/stream.ts'
import { createInflow, type Inflow } from './inflow.ts'
import { followPlayed, type Played } from './played.ts'

type Recording = { sink: string; inflow: Inflow; stream: Stream | null; hasEnded: boolean }

/** Records each program that plays, wherever it plays. `looked` hears whether there is a sound server. */
export function recordPrograms(looked: (isThere: boolean) => void) {
  const recordings = new Map<number, Recording>()
  const { connected, close } = stayConnected(
    (context) => followPlayed(context, follow),
    () => looked(false),
  )

  function follow(played: Played[]): void {
    looked(true)
    const sinks = new Map(played.map(({ index, sink }) => [index, sink]))
    for (const [index, { sink }] of recordings) if (sinks.get(index) !== sink) end(index)
    for (const [index, sink] of sinks) if (!recordings.has(index)) record(index, sink)
  }

  async function record(index: number, sink: string): Promise<void> {
    const inflow = createInflow()
    const recording: Recording = { sink, inflow, stream: null, hasEnded: false }
    recordings.set(index, recording)
    // The next list has it again if it still plays.
    const lost = () => recordings.get(index) === recording && end(index)
    try {
      recording.stream = await connected().open((context) =>
        openInputStream(context, `${sink}.monitor`, inflow.hear, lost, index),
      )
      if (recording.hasEnded) recording.stream.close()
      else await recording.stream.start()
    } catch {
      lost()
    }
  }

  function end(index: number): void {
    const recording = recordings.get(index)!
    recordings.delete(index)
    recording.hasEnded = true
    recording.stream?.close()
  }

  return {
    /** Adds the next 10 ms of all of them. */
    mix(block: Block): void {
      for (const { inflow } of recordings.values()) inflow.mix(block)
    },
    close,
  }
}
