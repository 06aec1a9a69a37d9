import { Speaker } from 'decibri'
import { BLOCK_FRAMES, type Block, CHANNELS, SAMPLE_RATE, type Stream } from '../../device.ts'
import { libraryId } from './device-ids.ts'

/** The library plays 32 pieces ahead, however long they are: 80 ms with these. Smaller ones cost too much. */
const PIECES_AHEAD = 32
const PIECES_PER_BLOCK = 4

export async function openSpeakers(
  id: string,
  fill: (block: Block) => void,
  lost: (reason: string) => void,
): Promise<Stream> {
  // One that was stopped cannot be started again.
  const open = () =>
    Speaker.open({
      device: { id: libraryId(id) },
      sampleRate: SAMPLE_RATE,
      channels: CHANNELS,
      dtype: 'float32',
    })
  const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  const pieceBytes = block.byteLength / PIECES_PER_BLOCK
  const pieces = Array.from({ length: PIECES_PER_BLOCK }, (_, at) =>
    Buffer.from(block.buffer, at * pieceBytes, pieceBytes),
  )
  let running: Speaker | null = null
  let run = {}

  function stop(): void {
    run = {}
    running?.stop()
    running = null
  }

  /** Plays until the end of the run. Each piece waits until there is room for it. */
  async function play(speaker: Speaker, ownRun: object, begun: () => void): Promise<void> {
    for (let played = 0; run === ownRun; ) {
      fill(block.fill(0))
      for (const piece of pieces) {
        if (run !== ownRun) return
        await speaker.writeAsync(piece)
        played += 1
      }
      if (played > PIECES_AHEAD) begun()
    }
  }

  async function start(): Promise<void> {
    stop()
    const ownRun = run
    const speaker = await open()
    if (run !== ownRun) return
    running = speaker
    const begun = Promise.withResolvers<void>()
    let hasBegun = false
    const begin = () => {
      hasBegun = true
      begun.resolve()
    }
    play(speaker, ownRun, begin).then(begun.resolve, (error) => {
      if (run !== ownRun) return begun.resolve()
      begun.reject(error)
      stop()
      if (hasBegun) lost(error.message)
    })
    await begun.promise
  }

  await open()
  return { start, stop, close: stop }
}
