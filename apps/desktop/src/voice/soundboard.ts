import { Failure } from '../i18n/failure.ts'
import type { Voice } from './contract.ts'

type Sound = { path?: string; volume?: number }
type LocalSound = Sound & { mayOverlap?: boolean }
type TransmitSound = Sound & { hearLocal?: boolean; muteMic?: boolean }

/** Sound files that people hear, or send to others. */
export function createSoundboard({ connection, service }: Voice) {
  let lastTransmit = {}

  function ensureOthersMayHear(): void {
    if (connection.isAway()) throw new Failure('sounds.away')
    if (!connection.getTransmitConnectionId()) throw new Failure('sounds.microphoneMuted')
  }

  return {
    async playLocalSound({ path, volume, mayOverlap }: LocalSound): Promise<void> {
      const file = readPath(path)
      const loudness = readVolume(volume)
      if (loudness === 0) return
      const controller = await service.ensureSharedNativeVoice({ force: false })
      if (!controller) throw new Failure('sounds.playbackNotReady')
      await controller.playLocalSoundFile(file, loudness, mayOverlap)
    },

    async playTransmitSound({ path, volume, hearLocal, muteMic }: TransmitSound): Promise<void> {
      const file = readPath(path)
      ensureOthersMayHear()
      if (!service.usesNativeVoice()) throw new Failure('sounds.nativeVoiceOff')
      const transmit = {}
      lastTransmit = transmit
      const controller = await service.ensureNativeVoiceController()
      if (!controller) throw new Failure('sounds.nativeVoiceNotReady')

      // People may have changed their mind while the controller was being opened.
      if (lastTransmit !== transmit) return
      ensureOthersMayHear()
      const audience = service.speechAudience()
      if (!audience) throw new Failure('serverError.noWhisperTargets')
      await controller.playTransmitSoundFile({
        file,
        volume: readVolume(volume),
        hearLocal: hearLocal !== false,
        muteMic: muteMic === true,
        audience,
      })
    },

    stopTransmitSound(): void {
      lastTransmit = {}
      service.getSharedNativeVoice()?.stopTransmitSound()
    },
  }
}

function readPath(path = ''): string {
  const file = path.trim()
  if (!file) throw new Failure('sounds.pathMissing')
  return file
}

/** From 0 to 1. Plugins may send anything. */
const readVolume = (volume = 1) => Math.max(0, Math.min(1, Number(volume) || 0))
