/*
 * Runs the sound pack service against real files in a temporary folder that stands in for the
 * user's data. Each test lays out files with `fill`, calls the service or `installPack`, and then
 * looks at both the answer and what is left on disk. The text of a sound file is its own path, so
 * a test can tell which source file an event ended up with after moving and renaming. Refusals are
 * recognised by parts of their German messages.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { app } from '@brondal/shell/index.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installPack } from './install.ts'
import { addressOfPackFile, answerPackImage, resolvePlayableFile } from './pack-files.ts'
import { createSoundPackService } from './service.ts'
import { parseTs3SettingsIni } from './teamspeak-pack.ts'

let home: string
const at = (...names: string[]) => join(home, ...names)
/**
 * Each call makes a new service, so whatever a later call still knows has to come from the disk.
 */
const packs = () => createSoundPackService(at('settings'))

/** Each file holds its own path, so that people can be asked which one they hear. */
function fill(folder: string, files: string[], texts: Record<string, string> = {}): string {
  // `texts` is spread last: a file named in both gets the given text in place of its path.
  for (const [file, text] of Object.entries({ ...Object.fromEntries(files.map((f) => [f, f])), ...texts })) {
    mkdirSync(dirname(at(folder, file)), { recursive: true })
    writeFileSync(at(folder, file), text)
  }
  return at(folder)
}

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'sound-packs-'))
  // `packsFolder()` asks for this path at each call, so setting it before the test is enough to
  // move all packs into the temporary folder.
  app.setPath('userData', home)
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})
afterEach(() => rmSync(home, { recursive: true }))

test('a settings.ini of TeamSpeak 3 names what is heard', () => {
  const files = ['ding.wav', 'sub/Dong.wav', 'neutral_x.wav', 'connected.wav', 'user.left.wav', 'blocked.wav']
  // The text begins with a byte order mark, and the empty `name =` after `Name = Rooms` must not
  // wipe out the name.
  const text = `\uFEFF[info]
Name = Rooms
name =
[SoundFiles]
channel_created_by_you = play("gone.wav")
CHANNEL_CREATED_BY_OTHER = PLAY ( "sub\\dong.WAV" ) # both are one event here
YOU_WERE_BANNED = tts("out"); play("../../ding.wav")
OTHER_RECEIVED_POKE = play('ding.wav')
CHAT_RECEIVED_MESSAGE = play("ding.wav")
CHAT_RECEIVED_MESSAGE = play("\${CLIENTTYPE}_x.wav")
# CONNECTION_CONNECTED = play("ding.wav")
[ soundfiles ]
CONNECTION_CONNECTED = play("ding.wav")`
  const { name, files: sounds } = parseTs3SettingsIni(text, { files })
  expect(name).toBe('Rooms')
  // `gone.wav` is not among the files, so `channel.created` takes the line of the other key, and
  // finds `sub/Dong.wav` despite the backslash and the different case. Of the two lines for
  // `CHAT_RECEIVED_MESSAGE` the later one counts, with `neutral` in place of the variable. The
  // poke in single quotes and both lines for `CONNECTION_CONNECTED` yield nothing.
  expect(JSON.parse(JSON.stringify(sounds))).toEqual({
    'channel.created': 'sub/Dong.wav',
    'connection.banned': 'ding.wav',
    'user.banned': 'ding.wav',
    'message.received': 'neutral_x.wav',
    'sound.test': 'connected.wav',
  })
})

type Given = { what: string; files: string[]; texts?: Record<string, string> }

// `heard` names the source file for each event, not the name it has in the pack. In the second
// case both sounds are called `hi.wav`: the first one moved keeps that name, and the other gets
// its folder in front, as in `b-hi.wav`. Their texts still tell them apart.
test.each<Given & { heard: object }>([
  {
    what: 'a folder of files that are called by their events',
    files: ['user.left.MP3', 'away_activated.ogg', 'holiday.mp3'],
    heard: { 'user.left': 'user.left.MP3', away_activated: 'away_activated.ogg' },
  },
  {
    what: 'a pack in a folder of its own, with two files of one name',
    files: ['pack/a/hi.wav', 'pack/b/hi.wav'],
    texts: {
      'pack/settings.ini':
        '[soundfiles]\nOTHER_RECEIVED_POKE = play("a/hi.wav")\nCHAT_SENT_MESSAGE = play("b/hi.wav")',
    },
    heard: { 'user.poked.self': 'pack/a/hi.wav', 'message.sent': 'pack/b/hi.wav' },
  },
  {
    what: 'a pack of the own format, with files that are no sounds',
    files: ['one.wav', 'evil.html'],
    texts: {
      'pack.json': '{ "name": "Mine" }',
      'mapping.json':
        '[{ "key": "user.left", "file": "one.wav" }, { "key": "user.joined", "file": "evil.html" }]',
    },
    heard: { 'user.left': 'one.wav' },
  },
])('$what is imported', async ({ files, texts, heard }) => {
  const imported = await packs().importPath(fill('Downloads/Ding Dong', files, texts))
  // A name in pack.json wins. Without one, the pack is called after the chosen folder, even when
  // its files lie one folder deeper.
  expect(imported.name).toBe(texts?.['pack.json'] ? 'Mine' : 'Ding Dong')
  const [listed] = await packs().listImported()
  expect(listed).toMatchObject({ id: imported.id, name: imported.name, files: imported.files })
  const sounds = Object.entries(imported.files).map(async ([key, file]) => [
    key,
    readFileSync(await resolvePlayableFile(imported.id, file), 'utf8'),
  ])
  expect(Object.fromEntries(await Promise.all(sounds))).toEqual(heard)
  // One folder and nothing else: the `.new-` folder in which the pack grew has to be gone by now.
  expect(readdirSync(at('soundpacks'))).toEqual([imported.id])
  // People tell them apart.
  expect(await packs().importPath(at('Downloads/Ding Dong'))).toMatchObject({ name: `${imported.name} (1)` })
})

// These go through the different refusals of `findSounds`. In the last case manifest and mapping
// can both be read, so it is a pack, but no audio file lies in it.
test.each<Given & { says: string }>([
  { what: 'names that fit no event', files: ['hello.wav'], says: 'keine nutzbaren Sound-Zuordnungen' },
  { what: 'no sounds', files: ['readme.txt'], says: 'Kein gültiges Soundpack' },
  {
    what: 'a list of files that are elsewhere',
    files: [],
    texts: { 'pack.json': '{}', 'mapping.json': '[{ "key": "user.left", "file": "../x.wav" }]' },
    says: 'Keine der referenzierten Sounddateien',
  },
])('a folder with $what is refused, and leaves nothing behind', async ({ files, texts, says }) => {
  await expect(packs().importPath(fill('Downloads', files, texts))).rejects.toThrow(says)
  // The packs folder itself remains, since building the pack has created it. What has to be gone
  // is the unfinished folder inside.
  expect(readdirSync(at('soundpacks'))).toEqual([])
})

test('whoever picks a file beside everything else does not copy all of it', async () => {
  // The folder of the first file is the user data folder, which also holds all packs. Importing it
  // would copy the packs folder into itself.
  fill('.', ['user.left.wav', 'soundpacks/mine/user.left.wav'])
  await expect(packs().importPath(at('user.left.wav'))).rejects.toThrow('liegt auch der Ordner')
  // This one is a pack already.
  expect(await packs().importPath(at('soundpacks/mine/user.left.wav'))).toMatchObject({ id: 'mine' })
  expect(readdirSync(at('soundpacks'))).toEqual(['mine'])
})

test('an update that fails leaves the pack as it was, and one that works takes its place', async () => {
  const install = (files: string[]) =>
    installPack({ name: 'Bells', catalogId: '7' }, async (folder) => {
      // `installPack` hands over an absolute path, while `fill` joins its folder to `home` again,
      // so `home` and the separator are cut off first.
      fill(folder.slice(home.length + 1), files)
    })
  const { id } = await install(['user.left.wav'])
  await packs().setActivePackId(id)
  // This fails while looking for sounds, before `replaceFolder` touches the installed pack.
  await expect(install(['readme.txt'])).rejects.toThrow('Kein gültiges Soundpack')
  expect(await resolvePlayableFile(id, 'user.left.wav')).toBe(at('soundpacks', id, 'user.left.wav'))

  // The same `catalogId` makes this an update: the id stays, and the old pack doesn't count among
  // the taken names, or this one would become `Bells (1)`.
  expect(await install(['user.joined.wav'])).toMatchObject({ id, name: 'Bells', catalogId: '7' })
  expect(await packs().listImported()).toMatchObject([{ id, files: { 'user.joined': 'user.joined.wav' } }])
  expect(await packs().readActivePack()).toMatchObject({ id, persisted: true })
})

test('a folder that cannot be written hides no pack, and nothing is written twice', async () => {
  // A folder called pack.json keeps the manifest of `a` from being written. `notes.txt` is no
  // folder, and `.new-x` looks like a pack cut off while it grew, so neither may be listed.
  fill('soundpacks', [
    'b/user.left.wav',
    'a/user.left.wav',
    'a/pack.json/in-the-way',
    'notes.txt',
    '.new-x/y.wav',
  ])
  const listed = await packs().listImported()
  expect(listed.map(({ name }) => name)).toEqual(['a', 'b'])
  // Without `force`, `rmSync` throws when the file is missing, so this also shows that the first
  // listing has written mapping.json. A folder then takes its place, and the second listing must
  // come out the same.
  rmSync(at('soundpacks/b/mapping.json'))
  mkdirSync(at('soundpacks/b/mapping.json'))
  expect(await packs().listImported()).toEqual(listed)
})

test('a list that people have written by hand loses nothing, whatever slips into it', async () => {
  const line = (key: string, file: string) => JSON.stringify({ key, file })
  // `user.waves` is no event of the application, and the second file is not accepted as the sound
  // of `user.joined`, although it exists.
  const list = `[${line('user.waves', 'wave.wav')}, ${line('user.joined', 'Whisperlist_is_empty.wav')}]`
  const files = ['user.left.wav', 'Whisperlist_is_empty.wav']
  fill('soundpacks/new', files, { 'pack.json': '{ "name": "New" }', 'mapping.json': list })
  // The comma at the end makes the list invalid JSON. `writePackManifest` then refuses to write,
  // so the file must stay as it is to the last character, while `user.left` is still found by its
  // file name.
  fill('soundpacks/slip', files, { 'pack.json': '{ "name": "Slip" }', 'mapping.json': `${list},` })
  const sounds = { 'user.left': 'user.left.wav' }
  expect((await packs().listImported()).map(({ files }) => files)).toEqual([sounds, sounds])
  expect(readFileSync(at('soundpacks/new/mapping.json'), 'utf8')).toContain('user.waves')
  expect(readFileSync(at('soundpacks/slip/mapping.json'), 'utf8')).toBe(`${list},`)
})

test('people find their files at once, whatever they replace in their own pack', async () => {
  const { path, id } = await packs().createFolder('Mine')
  const { id: another } = await packs().createFolder('Mine')
  expect((await packs().listImported()).map(({ name }) => name)).toEqual(['Mine', 'Mine (1)'])
  await packs().deleteImported(another)
  // The template already names `testsound.wav`, but the file isn't there yet: the pack is listed
  // without sounds instead of being hidden.
  expect(await packs().listImported()).toMatchObject([{ id: 'imported-mine', name: 'Mine', files: {} }])
  fill(`soundpacks/${id}`, ['user.left.wav', 'testsound.wav'])
  const sounds = async () => (await packs().listImported())[0]!.files
  expect(await sounds()).toEqual({ 'sound.test': 'testsound.wav', 'user.left': 'user.left.wav' })
  // `sound.test` was named by this file alone, and has to outlast it. `user.left` has to follow
  // its sound from `.wav` to `.ogg`.
  rmSync(join(path, 'settings.ini'))
  rmSync(join(path, 'user.left.wav'))
  fill(`soundpacks/${id}`, ['user.left.ogg'])
  expect(await sounds()).toEqual({ 'sound.test': 'testsound.wav', 'user.left': 'user.left.ogg' })
})

test('the choice outlasts its pack, and finds it again under another id', async () => {
  const service = packs()
  expect(await service.readActivePack()).toEqual({ id: 'speech', persisted: false })
  // No such pack is installed, yet the choice is kept. Once a folder `imported-military-english`
  // appears, the same choice leads to it.
  expect(await service.setActivePackId('military')).toBe('military')
  expect(await packs().readActivePack()).toMatchObject({ id: 'military', persisted: true })
  fill('soundpacks', ['imported-military-english/user.left.wav'])
  expect(await packs().readActivePack()).toMatchObject({ id: 'imported-military-english' })
  await expect(service.setActivePackId('../settings')).rejects.toThrow('Ungültige Soundpack-ID')

  await service.setActivePackId('imported-military-english')
  await service.deleteImported('imported-military-english')
  // `speech` is now a stored choice, unlike at the start, where it was the default with
  // `persisted: false`.
  expect(await packs().readActivePack()).toMatchObject({ id: 'speech', persisted: true })
  // `.` would stand for the packs folder itself, so the next line checks that it is still there.
  await expect(service.deleteImported('.')).rejects.toThrow('Soundpack nicht gefunden')
  expect(existsSync(at('soundpacks'))).toBe(true)
})

test('pages get the pictures of packs, and no page of others', async () => {
  const gif = (sides: string) => `GIF89a${sides}\0\0\0;`
  // Both are GIFs by content although they are called `.png`, as the type is read from the bytes.
  // The first measures 1 by 1, the second 32639 by 32639, which is refused.
  const images = { 'pack-image.png': gif('\x01\0\x01\0'), 'huge.png': gif('\x7f\x7f\x7f\x7f') }
  fill('soundpacks/mine', ['evil.html'], images)
  fill('.', ['secret.png'])
  // The address encodes the slashes of `../../secret.png`, so URL parsing leaves the dots alone.
  // They reach `answerPackImage` decoded, and `fileWithin` has to turn them away.
  const ask = async (file: string) => (await answerPackImage(addressOfPackFile('mine', file))).status
  expect(await Promise.all(['pack-image.png', 'huge.png', 'evil.html', '../../secret.png'].map(ask))).toEqual(
    [200, 404, 404, 404],
  )
  await expect(resolvePlayableFile('mine', '../../secret.png')).rejects.toThrow('Sounddatei nicht gefunden')
  expect(existsSync(await resolvePlayableFile('speech', 'sound.test.wav'))).toBe(true)
})
