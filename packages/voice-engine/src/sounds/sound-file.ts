import { connectPort, type FarEnd } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import type { Block } from '../device.ts'
import type { FileThread, SoundKind } from './file-thread.ts'

/** So many seconds are read before they sound: a disk may be slow for once. */
const PIECES_AHEAD = 3

/** A sound file that is read while it plays. */
export type SoundFile = {
  /** Settles when it may begin. Fails when it cannot be played. */
  ready: Promise<void>
  /** Fills the block with its next 10 ms. False when it has ended with them. */
  read(block: Block): boolean
  /** It fades away with the next block. */
  close(): void
}

let playings = 0

export function openSoundFile(path: string, kind: SoundKind): SoundFile {
  const { ask, tell } = fileThread()
  const playing = ++playings
  const pieces: Float32Array[] = []
  let at = 0
  let isReadToEnd = false
  let isClosed = false

  async function readNext(): Promise<void> {
    if (isReadToEnd) return
    try {
      const piece = await ask.read(playing, path, kind)
      if (piece) pieces.push(piece)
      else endReading()
    } catch (error) {
      endReading()
      throw error
    }
  }
  function readOn(): void {
    readNext().catch((error) => console.warn(`[native-voice] the rest of ${path} is missing:`, error))
  }
  function endReading(): void {
    if (!isReadToEnd) tell.close(playing)
    isReadToEnd = true
  }

  const ready = readNext().then(() => {
    for (let ahead = 1; ahead < PIECES_AHEAD; ahead += 1) readOn()
  })
  return {
    ready,
    read(block) {
      let filled = 0
      while (filled < block.length && pieces[0]) {
        const piece = pieces[0]
        while (filled < block.length && at < piece.length) block[filled++] = piece[at++]!
        if (at < piece.length) break
        pieces.shift()
        at = 0
        readOn()
      }
      block.fill(0, filled)
      if (isClosed) fadeOut(block)
      // What comes late is silent until then.
      return !isClosed && (pieces.length > 0 || !isReadToEnd)
    },
    close() {
      isClosed = true
      endReading()
    },
  }
}

function fadeOut(block: Block): void {
  for (let at = 0; at < block.length; at += 1) block[at]! *= 1 - at / block.length
}

let thread: FarEnd<FileThread> | null = null

/** The thread starts with the first file at the latest. Whoever starts it before hears that file sooner. */
export function fileThread(): FarEnd<FileThread> {
  if (thread) return thread
  const { worker } = startThread(new URL('file-thread.ts', import.meta.url), 'sound files')
  worker.on('error', (error) => console.error('[native-voice] the thread of sound files has failed:', error))
  worker.on('exit', () => {
    thread = null
  })
  thread = connectPort<FileThread>(worker)
  // It ends with the audio thread.
  worker.unref()
  return thread
}
