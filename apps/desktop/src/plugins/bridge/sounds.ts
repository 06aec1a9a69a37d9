import { setTimeout as delay } from 'node:timers/promises'
import { Failure } from '../../i18n/failure.ts'
import { resolvePlayableFile } from '../../sound-packs/pack-files.ts'
import type { AppVoice } from '../../voice/service.ts'
import type { SoundOperations } from './contract.ts'

const PACK = 'speech'
/** How soon after its end a sound begins anew, at most. */
const REPEATED_WITHIN_MS = 200
/** Of all plugins. No more than 8 sounds are heard at a time, and the program has its own. */
const MOST_LOOPS = 4

/** The sounds of plugins. Each is in the pack "speech", where a sound is called by its event. */
export function createSounds(voice: AppVoice) {
  /** By plugin and handle. */
  const loops = new Map<string, AbortController>()
  const keyOf = (owner = '', handle: unknown) => `${owner} ${handle}`
  /** Whose sound others hear: there is one at a time. */
  let sender: string | undefined

  async function repeat(path: string, { signal }: AbortController): Promise<void> {
    while (!signal.aborted) {
      await delay(REPEATED_WITHIN_MS)
      // Nothing happens while it still sounds.
      if (!signal.aborted) await voice.playLocalSound({ path, mayOverlap: false }).catch(() => {})
    }
  }

  function stop(key: string): void {
    loops.get(key)?.abort()
    loops.delete(key)
  }

  return {
    async playSound(file, { handle = file, loop = false } = {}, owner) {
      const path = await findSound(String(file))
      const key = keyOf(owner, handle)
      stop(key)
      if (!loop) return voice.playLocalSound({ path })
      if (loops.size === MOST_LOOPS) throw new Failure('plugins.tooManyLoops', { count: MOST_LOOPS })
      // Whoever plays or stops it meanwhile finds it.
      const control = new AbortController()
      loops.set(key, control)
      try {
        await voice.playLocalSound({ path })
        repeat(path, control)
      } catch (error) {
        if (loops.get(key) === control) stop(key)
        throw error
      }
    },
    async stopSound(handle, owner) {
      stop(keyOf(owner, handle))
    },
    async playTransmitSound(path, { volume, hearLocal, muteMic } = {}, owner) {
      const last = sender
      sender = owner
      try {
        await voice.playTransmitSound({ path: String(path), volume, hearLocal, muteMic })
      } catch (error) {
        // The last one goes on.
        if (sender === owner) sender = last
        throw error
      }
    },
    stopTransmitSound: async () => voice.stopTransmitSound(),

    stopSounds(owner: string): void {
      for (const key of loops.keys()) if (key.startsWith(keyOf(owner, ''))) stop(key)
      if (sender === owner) voice.stopTransmitSound()
    },
  } satisfies SoundOperations & { stopSounds(owner: string): void }
}

async function findSound(file: string): Promise<string> {
  const names = file.endsWith('.wav') ? [file] : [`${file}.wav`, file]
  for (const name of names) {
    const path = await resolvePlayableFile(PACK, name).catch(() => undefined)
    if (path) return path
  }
  throw new Error(`Sound not found: ${file}`)
}
