// Casts the bells of the sound pack that the community server offers. `node scripts/bells.ts` writes all of it anew.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'

/**
 * What comes or begins rises, what goes or ends falls, and what goes wrong ends on a second that rubs. A dot is a short
 * rest. Others ring in the middle, the own doings lower, and what people write is one or two high notes.
 */
const MELODIES: Record<SoundEventKey, string> = {
  'connection.connected': 'C4 G4 C5 E5',
  'connection.disconnected': 'E5 C5 G4 C4',
  'connection.disconnected.timeout': 'E5 C5 . . C4',
  'connection.refused': 'C4 . C4 C#4',
  'connection.banned': 'C5 G4 C#4 C4',

  'server.edited': 'D4 A4 D4',
  'server.edited.self': 'D4 A4 D5',
  'server.kicked': 'G4 C#4 C4',

  'channel.created': 'F4 A4 C5',
  'channel.deleted': 'C5 A4 F4',
  'channel.moved': 'F4 C5 A4',
  'channel.edited': 'F4 A4 F4',
  'channel.edited.self': 'F4 A4 A4',
  'channel.joined': 'F4 C5',
  'channel.kicked': 'C5 F#4 F4',

  'user.joined': 'G5 C6',
  'user.joined.connect': 'E5 G5 C6',
  'user.joined.moved': 'G5 . C6',
  'user.joined.kicked': 'G5 F#5 C6',
  'user.left': 'C6 G5',
  'user.left.disconnect': 'C6 G5 E5',
  'user.left.timeout': 'C6 . . E5',
  'user.left.moved': 'C6 . G5',
  'user.left.kicked.channel': 'C6 F#5 G5',
  'user.left.kicked.server': 'C6 F#5 E5',
  'user.left.banned': 'C6 F#5 F5',
  'user.banned': 'C5 F#4 F4 . F4',
  'user.moved': 'G5 A5 C6',
  'user.moved.self': 'G4 A4 C5',
  'user.poked.self': 'E6 E6 . E6 E6',

  'group.server.assigned': 'D5 F5 A5 D6',
  'group.server.assigned.self': 'D4 F4 A4 D5',
  'group.server.revoked': 'D6 A5 F5 D5',
  'group.server.revoked.self': 'D5 A4 F4 D4',
  'group.channel.changed': 'D5 A5 F5',
  'group.channel.changed.self': 'D4 A4 F4',

  'message.received': 'A6',
  'message.sent': 'D6',
  'whisper.received': 'E6 B6',
  'whisper.target.missing': 'B5 A#5',
  'whisper.target.tooMany': 'B5 A#5 B5 A#5',

  'recording.started': 'A4 A4 E5',
  'recording.stopped': 'E5 A4 A4',
  'recording.active': 'A4 E5 A4 E5',

  'microphone.muted': 'E5 A4',
  'microphone.activated': 'A4 E5',
  'sound.muted': 'B4 E4',
  'sound.activated': 'E4 B4',
  away_activated: 'G4 E4 D4',
  away_deactivated: 'D4 E4 G4',

  'sound.test': 'C5 E5 G5 C6',
  'sound.egg': 'C5 C5 G5 G5 A5 A5 G5',
  'file.download.finished': 'B5 G5 D5 G5',
  'file.upload.finished': 'D5 G5 B5 G5',
  'error.insufficient_permissions': 'D4 D#4 D4',
}

const SAMPLES_PER_SECOND = 16_000
const SECONDS_BETWEEN_NOTES = 0.11
const SECONDS_OF_LAST_NOTE = 0.6
/** Of a struck bar: how high above the note, how loud, and how many seconds until a third is left. */
const PARTIALS = [
  [1, 1, 0.22],
  [2, 0.35, 0.14],
  [3.01, 0.18, 0.08],
  [5.4, 0.1, 0.03],
] as const
/** As loud as the spoken packs, measured where a chime is loudest. */
const MEAN_LOUDNESS = 32_768 * 10 ** (-16 / 20)
const LOUDEST = 32_000

const FOLDER = join(import.meta.dirname, '../packages/community-server/catalogue/soundpack/bells')
const SEMITONES = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B']

rmSync(FOLDER, { recursive: true, force: true })
mkdirSync(FOLDER, { recursive: true })
const writeJson = (name: string, value: unknown) =>
  writeFileSync(join(FOLDER, name), `${JSON.stringify(value, null, 2)}\n`)
writeJson('pack.json', { id: 'bells', name: 'Bells', author: 'Brondal', version: '1.0' })
writeJson(
  'mapping.json',
  Object.keys(MELODIES).map((key) => ({ key, file: `${key}.wav` })),
)
for (const [key, melody] of Object.entries(MELODIES))
  writeFileSync(join(FOLDER, `${key}.wav`), wav(ring(melody)))

function ring(melody: string): Float64Array {
  const notes = melody.split(' ')
  const seconds = (notes.length - 1) * SECONDS_BETWEEN_NOTES + SECONDS_OF_LAST_NOTE
  const sound = new Float64Array(Math.round(seconds * SAMPLES_PER_SECOND))
  for (const [index, note] of notes.entries()) {
    if (note !== '.')
      strike(frequencyOf(note), sound.subarray(index * SECONDS_BETWEEN_NOTES * SAMPLES_PER_SECOND))
  }
  return sound
}

function strike(frequency: number, sound: Float64Array): void {
  for (const [height, loudness, lasting] of PARTIALS) {
    // What cannot be recorded would come back as a wrong note.
    if (frequency * height > SAMPLES_PER_SECOND / 2) continue
    for (let index = 0; index < sound.length; index++) {
      const time = index / SAMPLES_PER_SECOND
      const begin = Math.min(1, time / 0.003)
      const end = Math.min(1, (sound.length - index) / (0.05 * SAMPLES_PER_SECOND))
      sound[index]! +=
        begin * end * loudness * Math.exp(-time / lasting) * Math.sin(2 * Math.PI * frequency * height * time)
    }
  }
}

function frequencyOf(note: string): number {
  const semitones =
    SEMITONES.indexOf(note.slice(0, -1)) - SEMITONES.indexOf('A') + 12 * (Number(note.at(-1)) - 4)
  return 440 * 2 ** (semitones / 12)
}

function wav(sound: Float64Array): Buffer {
  const gain = Math.min(MEAN_LOUDNESS / loudnessOf(sound), LOUDEST / Math.max(...sound.map(Math.abs)))
  const file = Buffer.alloc(44 + 2 * sound.length)
  file.write('RIFF')
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(SAMPLES_PER_SECOND, 24)
  file.writeUInt32LE(2 * SAMPLES_PER_SECOND, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(2 * sound.length, 40)
  for (const [index, sample] of sound.entries()) file.writeInt16LE(Math.round(sample * gain), 44 + 2 * index)
  return file
}

/** The mean of the loudest fifth of a second. */
function loudnessOf(sound: Float64Array): number {
  const length = SAMPLES_PER_SECOND / 5
  const means = Array.from({ length: Math.ceil(sound.length / length) }, (_, index) => {
    const part = sound.subarray(index * length, (index + 1) * length)
    return Math.sqrt(part.reduce((sum, sample) => sum + sample ** 2, 0) / part.length)
  })
  return Math.max(...means)
}
