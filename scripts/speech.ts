// Speaks the three sound packs that come with the application. After a change of what they say, `node scripts/speech.ts`
// writes all of them anew, the same recordings each time.
import { execFileSync, spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { installOnDebian } from './debian.ts'

/** What is said, the name of the recording, and the events that play it. */
type Line = [text: string, recording: string, ...events: string[]]

// People hear these in the middle of a game: what comes often is short.
const LINES: Line[] = [
  ['Connected', 'connected', 'connection.connected'],
  ['Disconnected', 'disconnected', 'connection.disconnected'],
  ['Connection lost', 'connection_lost', 'connection.disconnected.timeout'],
  ['Connection refused', 'error', 'connection.refused'],
  // Both for who is banned and for who bans somebody
  ['Banned from the server', 'you_were_banned', 'connection.banned', 'user.banned'],
  ['You have been kicked from the server', 'you_kicked_server', 'server.kicked'],
  ['You have been kicked from the channel', 'you_kicked_channel', 'channel.kicked'],
  ['You were moved', 'you_were_moved', 'user.moved.self'],
  ['You have been poked', 'you_were_poked', 'user.poked.self'],
  ['You are away', 'away_activated', 'away_activated'],
  ['Welcome back', 'away_deactivated', 'away_deactivated'],

  ['User joined your channel', 'neutral_switched_tocurrentchannel', 'user.joined'],
  ['User connected', 'neutral_connection_connected_currentchannel', 'user.joined.connect'],
  ['User moved to your channel', 'neutral_moved_tocurrentchannel', 'user.moved', 'user.joined.moved'],
  ['User kicked to your channel', 'neutral_kicked_channel_tocurrentchannel', 'user.joined.kicked'],
  ['User left your channel', 'neutral_switched_awayfromcurrentchannel', 'user.left'],
  ['User disconnected', 'neutral_connection_disconnected_currentchannel', 'user.left.disconnect'],
  ['User lost connection', 'neutral_connection_connectionlost_currentchannel', 'user.left.timeout'],
  ['User moved away', 'neutral_moved_awayfromcurrentchannel', 'user.left.moved'],
  [
    'User kicked from your channel',
    'neutral_kicked_channel_awayfromcurrentchannel',
    'user.left.kicked.channel',
  ],
  ['User kicked from the server', 'neutral_kicked_server_currentchannel', 'user.left.kicked.server'],
  ['User banned from the server', 'neutral_banned_server_currentchannel', 'user.left.banned'],

  ['Channel switched', 'channel_switched', 'channel.joined'],
  ['Channel created', 'channel_created', 'channel.created'],
  ['Channel edited', 'channel_edited', 'channel.edited'],
  ['Channel edited', 'your_channel_was_edited', 'channel.edited.self'],
  ['Channel moved', 'channel_moved', 'channel.moved'],
  ['Channel deleted', 'channel_deleted', 'channel.deleted'],
  ['Server settings changed', 'you_edited_server', 'server.edited', 'server.edited.self'],
  ['Server group added', 'servergroup_assigned', 'group.server.assigned', 'group.server.assigned.self'],
  ['Server group removed', 'servergroup_revoked', 'group.server.revoked', 'group.server.revoked.self'],
  ['Channel group changed', 'channelgroup_changed', 'group.channel.changed', 'group.channel.changed.self'],
  ['No permission', 'insufficient_permissions', 'error.insufficient_permissions'],

  ['Microphone muted', 'mic_muted', 'microphone.muted'],
  ['Microphone on', 'mic_activated', 'microphone.activated'],
  ['Sound muted', 'sound_muted', 'sound.muted'],
  ['Sound on', 'sound_resumed', 'sound.activated'],
  ['Recording started', 'neutral_recording_started_currentchannel', 'recording.started'],
  ['Recording stopped', 'neutral_recording_stopped_currentchannel', 'recording.stopped'],
  ['Recording in progress', 'neutral_recording_active_currentchannel', 'recording.active'],
]
const CHAT: Line[] = [
  ['Message', 'chat_message_inbound', 'message.received'],
  ['Sent', 'chat_message_outbound', 'message.sent'],
]
const soundTest = (recording: string): Line => ['Can you hear me?', recording, 'sound.test']

const CREDIT = 'Carnegie Mellon University'
const PACKS = [
  {
    info: { id: 'speech', name: 'Speech', author: 'RizAreze', version: '1.0' },
    voice: ['-voice', 'rms', '--setf', 'duration_stretch=0.9'],
    lines: namedByEvent([
      ...LINES,
      ...CHAT,
      ['Whisper', '', 'whisper.received'],
      soundTest(''),
      ['You found an egg', '', 'sound.egg'],
    ]),
  },
  {
    info: { id: 'speech_male', name: 'Speech (Male)', author: CREDIT, version: '1.0' },
    voice: ['-voice', 'awb'],
    lines: [...LINES, soundTest('testsound')],
  },
  {
    info: { id: 'speech_female', name: 'Speech (Female)', author: CREDIT, version: '1.0' },
    voice: ['-voice', 'slt', '--setf', 'duration_stretch=0.9'],
    lines: [...LINES, ...CHAT, soundTest('3d_test')],
  },
]

const HEADER_BYTES = 44
/** 10 ms at the 16 kHz in which the voices speak. */
const BLOCK = 160
/** 16 dB below the loudest that fits into a sample. */
const MEAN_LOUDNESS = 32_768 * 10 ** (-16 / 20)

const hasFlite = () => !spawnSync('flite', ['--version']).error
if (!hasFlite()) installOnDebian('flite')
if (!hasFlite()) throw new Error('Flite is not installed: it speaks the recordings.')

for (const { info, voice, lines } of PACKS) {
  const folder = join(import.meta.dirname, '../resources/soundpacks', info.id)
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(folder, { recursive: true })
  const writeJson = (name: string, value: unknown) =>
    writeFileSync(join(folder, name), `${JSON.stringify(value, null, 2)}\n`)

  writeJson('pack.json', info)
  const mapping = lines.flatMap(([, recording, ...events]) =>
    events.map((key) => ({ key, file: `${recording}.wav` })),
  )
  writeJson('mapping.json', mapping)
  for (const [text, recording] of lines) speak(text, voice, join(folder, `${recording}.wav`))
}

/** In the default pack each event has a recording of its own, so that plugins find it by the event's name. */
function namedByEvent(lines: Line[]): Line[] {
  return lines.flatMap(([text, , ...events]) => events.map((event): Line => [text, event, event]))
}

function speak(text: string, voice: string[], path: string): void {
  execFileSync('flite', [...voice, '-t', text, '-o', path])
  const wav = readFileSync(path)
  const header = wav.subarray(0, HEADER_BYTES)
  const samples = new Int16Array(new Uint8Array(wav.subarray(HEADER_BYTES)).buffer)
  const sound = equallyLoud(withoutSilence(samples))
  header.writeUInt32LE(HEADER_BYTES - 8 + sound.byteLength, 4)
  header.writeUInt32LE(sound.byteLength, HEADER_BYTES - 4)
  writeFileSync(path, Buffer.concat([header, new Uint8Array(sound.buffer)]))
}

/** From the first to the last 10 ms that can be heard beside the loudest, and a little around them. */
function withoutSilence(samples: Int16Array): Int16Array {
  const blocks = Array.from({ length: Math.ceil(samples.length / BLOCK) }, (_, index) =>
    meanLoudness(samples.subarray(index * BLOCK, (index + 1) * BLOCK)),
  )
  const audible = Math.max(...blocks) * 0.015
  const first = blocks.findIndex((loudness) => loudness > audible)
  const last = blocks.findLastIndex((loudness) => loudness > audible)
  return samples.subarray(Math.max(0, first - 1) * BLOCK, (last + 2) * BLOCK)
}

/** By the mean: two words with the same peak can be far from equally loud. */
function equallyLoud(samples: Int16Array): Int16Array {
  const gain = MEAN_LOUDNESS / meanLoudness(samples)
  return samples.map((sample) => Math.max(-32_768, Math.min(32_767, Math.round(sample * gain))))
}

function meanLoudness(samples: Int16Array): number {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
}
