/*
 * Turns the settings.ini of a TeamSpeak 3 sound pack into its name, author, version and a table of
 * sound files by our event keys. One line reader feeds two passes over the text, one for the info
 * section and one for the soundfiles section. The table is filled from the pack's own entries
 * first, then from aliases, then from fallbacks, and each step writes only where there is no file
 * yet. So whatever the pack itself says wins over what is filled in for it.
 */
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { SoundFiles } from '@brondal/shared/sound-packs/records.ts'
import { type PackContents, resolvePackFile } from './contents.ts'
import type { FoundPack } from './found-pack.ts'
import { TS3_TO_BRD2 } from './teamspeak-events.ts'

/** A TeamSpeak 3 sound pack is described by its settings.ini. */
export function readTs3Pack(contents: PackContents): FoundPack | undefined {
  const text = contents.described['settings.ini']
  return text === undefined ? undefined : { ...parseTs3SettingsIni(text, contents), format: 'ts3' }
}

export function parseTs3SettingsIni(text: string, contents: Pick<PackContents, 'files'>) {
  const info = new Map<string, string>()
  for (const { section, key, value } of iniLines(text)) {
    // A line with an empty value is skipped, so it cannot wipe out an earlier one. Of several
    // lines with a value, the last counts, whatever the case of their keys.
    if (section === 'info' && value) info.set(key.toLowerCase(), value)
  }
  return {
    name: info.get('name'),
    author: info.get('author'),
    version: info.get('version'),
    files: buildBrdMappingFromIni(text, contents),
  }
}

/** Several events of TeamSpeak 3 may be one here: the first whose file is there gives the sound. */
function buildBrdMappingFromIni(text: string, contents: Pick<PackContents, 'files'>): SoundFiles {
  const sounds: SoundFiles = {}
  for (const [ts3Key, reference] of parseTs3SoundFiles(text)) {
    const event = TS3_TO_BRD2.get(ts3Key)
    // A file that cannot be resolved leaves the event empty, so the next TeamSpeak event for the
    // same key gets its turn.
    if (event) sounds[event] ??= resolvePackFile(contents, reference)
  }
  applyAliases(sounds)
  applyFallbacks(sounds, contents)
  return sounds
}

/** By the event keys of TeamSpeak 3, in the order of their first lines. The last line of a key counts. */
function parseTs3SoundFiles(text: string): Map<string, string> {
  const sounds = new Map<string, string>()
  for (const { section, key, value } of iniLines(text)) {
    // Without a play call there is no file, so such a line does not erase what an earlier line of
    // the same key gave.
    const file = section === 'soundfiles' && parsePlayFile(value)
    if (file) sounds.set(key.toUpperCase(), file)
  }
  return sounds
}

/** The file of `play("file.wav")`. */
const parsePlayFile = (value: string): string | undefined =>
  /play\s*\(\s*"([^"]+)"\s*\)/i.exec(value)?.[1]?.replaceAll(/\$\{clientType\}/gi, 'neutral')

function* iniLines(text: string) {
  let section = ''
  for (const raw of text.split('\n')) {
    // Trimming also takes away the carriage return that Windows line ends leave after the split.
    const line = raw.trim()
    if (!line || line.startsWith('#') || line.startsWith(';')) continue
    if (line.startsWith('[') && line.endsWith(']')) {
      section = line.slice(1, -1).toLowerCase()
      continue
    }
    // Only the first equals sign divides: `a = play("x=1.wav")` gives the key `a` and keeps the
    // rest whole.
    const equals = line.indexOf('=')
    if (equals < 0) continue
    yield { section, key: line.slice(0, equals).trim(), value: line.slice(equals + 1).trim() }
  }
}

/** What one pack tells apart, another says in the same words. */
const ALIASES: [event: SoundEventKey, from: SoundEventKey][] = [
  ['server.edited', 'server.edited.self'],
  ['user.banned', 'connection.banned'],
  ['group.server.assigned', 'group.server.assigned.self'],
  ['group.server.revoked', 'group.server.revoked.self'],
  ['group.channel.changed', 'group.channel.changed.self'],
]

function applyAliases(sounds: SoundFiles): void {
  for (const [event, from] of ALIASES) sounds[event] ??= sounds[from]
}

/** Files that most packs have, though they name them for nothing that we know. */
const FALLBACKS: [event: SoundEventKey, like: SoundEventKey | undefined, files: string[]][] = [
  ['sound.test', undefined, ['testsound.wav', 'connected.wav', '3d_test.wav']],
  [
    'user.moved.self',
    'user.moved',
    [
      'you_were_moved.wav',
      'neutral_moved_tocurrentchannel_staysinview.wav',
      'neutral_moved_tocurrentchannel.wav',
    ],
  ],
  [
    'user.joined.moved',
    'user.moved',
    [
      'neutral_moved_tocurrentchannel_staysinview.wav',
      'neutral_moved_tocurrentchannel.wav',
      'neutral_moved_tocurrentchannel_appears.wav',
    ],
  ],
  ['user.banned', 'connection.banned', ['you_were_banned.wav']],
  [
    'whisper.received',
    undefined,
    ['whisper.received.wav', 'whisper_notify.wav', 'special_whisper_notify.wav'],
  ],
]

function applyFallbacks(sounds: SoundFiles, contents: Pick<PackContents, 'files'>): void {
  for (const [event, like, files] of FALLBACKS) {
    // The sound of the like event comes before the file names, and these count in their order.
    // Thus `user.moved.self` takes the sound of `user.moved`, and without one the first of its
    // three files that the pack has.
    sounds[event] ??=
      (like && sounds[like]) ??
      files.map((file) => resolvePackFile(contents, file)).find((file) => file !== undefined)
  }
}
