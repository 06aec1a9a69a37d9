import { openSoundSystem } from '../pulse.ts'

const NO_MICROPHONE = 'There is no microphone'

/**
 * Some devices of ALSA lead to the sound server. Without a microphone it gives them what the speakers play, and they
 * cannot ask it not to. So whoever records through one of them waits for `allow`, and is told when the last microphone
 * has gone.
 */
export function guardMicrophones() {
  const recording = new Set<(reason: string) => void>()
  const firstAnswer = Promise.withResolvers<void>()
  let isForbidden = false
  const server = openSoundSystem(({ recordsSpeakers = false }) => {
    isForbidden = recordsSpeakers
    firstAnswer.resolve()
    if (isForbidden) for (const end of recording) end(NO_MICROPHONE)
  })

  return {
    recording,
    async allow(): Promise<void> {
      await firstAnswer.promise
      if (isForbidden) throw new Error(NO_MICROPHONE)
    },
    close: () => server.close(),
  }
}
