/*
 * Runs the bookmark service against real files in a temporary folder that is new for each test,
 * and checks both the lists it answers with and what ends up on disk. A service reads
 * bookmarks.json only while it is constructed, so a test that needs certain contents writes them
 * before it calls start(). Another start() over the same folder plays a restart, with the secret
 * store open or locked.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { DEFAULT_BOOKMARK, LEGACY_DEFAULT_BOOKMARK } from './defaults.ts'
import { uniqueBookmarkLabel } from './labels.ts'
import { BookmarkService } from './service.ts'

let folder: string
let path: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bookmarks-'))
  path = join(folder, 'bookmarks.json')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(async () => {
  // The constructor saves without being awaited when it adds or moves the default bookmark. Such a
  // write has to end before its folder is removed.
  await allSaved()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

/** A store that is open, or locked: then it neither takes nor gives anything. */
function secretStore(isOpen: boolean) {
  const whenOpen = <Value>(value: Value) => {
    if (!isOpen) throw new Error('The secret store is locked.')
    return value
  }
  return {
    isEncryptionAvailable: () => isOpen,
    // Turning the bytes round makes stored text differ from what was typed: "old" becomes "dlo".
    // So a search for the plain word shows whether it was written unencrypted.
    encryptString: (text: string) => whenOpen(Buffer.from(text).reverse()),
    // reverse() works in place, so it gets a copy and the caller's buffer keeps its order.
    decryptString: (encrypted: Buffer) => whenOpen(Buffer.from(encrypted).reverse().toString()),
  }
}
/**
 * The service asks for this list anew each time, so assigning another one reaches a running
 * service. No hook resets it: a test that fills it empties it again.
 */
let identities: { id: string; uniqueId: string }[] = []
const start = (isOpen = true) => new BookmarkService(folder, secretStore(isOpen), () => identities)
const write = (bookmarks: unknown, to = path) => writeFileSync(to, JSON.stringify(bookmarks))
const stored = () => JSON.parse(readFileSync(path, 'utf8'))
const setAside = () => readdirSync(folder).filter((name) => name.includes('.corrupt.'))
const official = { id: 'o', ...DEFAULT_BOOKMARK }
const home = { id: 'h', label: 'Home', address: 'home.example', nickname: 'Zoë' }

test('a first start has the public server, and brings it back once it was deleted', async () => {
  const [bookmark, ...others] = start().list()
  await allSaved()
  expect(bookmark).toMatchObject(DEFAULT_BOOKMARK)
  expect(others).toEqual([])
  expect(stored()).toEqual([bookmark])
  // Only the constructor adds the public server, so the answer to the deletion is still empty and
  // the next start has it again.
  expect(await start().delete(bookmark!.id)).toEqual([])
  expect(start().list()).toHaveLength(1)
})

test('the public server of the former name moves over, with what people have set', () => {
  const legacy = {
    id: 'l',
    ...LEGACY_DEFAULT_BOOKMARK,
    address: ' Voice.Quorvelle.example',
    connectOnStartup: true,
  }
  // The stray space and the capitals in the address do not prevent the move, but another label
  // does: "Old" stays as it is. Both moved entries keep their ids and settings, and as they would
  // share one label, the second gets " (1)".
  write([
    home,
    legacy,
    { ...legacy, id: 'mine', nickname: 'Zoë' },
    { ...legacy, id: 'renamed', label: 'Old' },
  ])
  const moved = { ...DEFAULT_BOOKMARK, connectOnStartup: true }
  const second = `${DEFAULT_BOOKMARK.label} (1)`
  expect(start().list()).toEqual([
    home,
    { ...moved, id: 'l' },
    { ...moved, id: 'mine', nickname: 'Zoë', label: second },
    { ...legacy, id: 'renamed', label: 'Old' },
  ])

  write([{ ...official, address: 'voice.brondal.example' }])
  expect(start().list()).toEqual([official])
})

// Case and outer spaces do not count when labels are compared. With 1 and 2 in use, "Home" and
// "HOME (2)" both end at 3, whereas "home (7)" is free and keeps its number. A blank label is
// replaced by a word.
test.each([
  { wanted: 'Home', label: 'Home (3)' },
  { wanted: ' HOME (2) ', label: 'HOME (3)' },
  { wanted: 'home (7)', label: 'home (7)' },
  { wanted: ' ', label: 'Favorit' },
])('next to others "$wanted" is called "$label"', ({ wanted, label }) => {
  expect(uniqueBookmarkLabel(wanted, ['home ', 'Home (1)', 'home (2)', ''])).toBe(label)
})

test('saving changes what the request names, and clears what it names without a value', async () => {
  write([official, { ...home, password: 'pw', defaultChannel: 'Lobby', lastUsed: 5 }])
  const service = start()
  // `password` is a key of the request even though its value is undefined, so it counts as named
  // and is cleared. `lastUsed` is no key, so it stays. The bookmark's own former label is left out
  // of the comparison, hence no "home (1)".
  const [, saved] = await service.save({
    id: 'h',
    label: 'home',
    address: 'new.example',
    password: undefined,
  })
  expect(saved).toEqual({
    ...home,
    label: 'home',
    address: 'new.example',
    defaultChannel: 'Lobby',
    lastUsed: 5,
  })

  // A blank id is trimmed to nothing and replaced by a random one, so this adds a bookmark at the
  // end instead of changing one.
  const added = (await service.save({ id: ' ', label: 'HOME', address: 'b.example' })).at(-1)
  expect(added).toMatchObject({ label: 'HOME (1)', nickname: 'Brondal User' })
  await expect(service.save({ label: 'x', address: '' })).rejects.toThrow()
  expect(start().list()).toEqual(service.list())
})

test('a bookmark tells who its identity is, also when that has gone', async () => {
  identities = [{ id: 'first', uniqueId: 'ada=' }]
  write([official, { ...home, identityId: 'first' }])
  const service = start()
  const bookmark = { ...home, identityId: 'first', identityUid: 'ada=' }
  const taken = join(folder, 'taken-along.json')
  await service.exportFile(taken)
  expect(JSON.parse(readFileSync(taken, 'utf8'))).toContainEqual(bookmark)
  identities = []
  // The export went through list(), which noted the uid on the bookmark. Now no identity matches
  // and the request names no identity field, so that uid stays and is saved.
  await service.save({ ...home, label: 'Club' })
  expect(start().list()).toContainEqual({ ...bookmark, label: 'Club' })
})

test('passwords reach the disk encrypted only', async () => {
  write([official, { ...home, password: 'plain of old' }])
  const service = start()
  await service.save({ ...home, channelPassword: 'secret' })
  // The backup counts too, because the file that people had before held the password in plain
  // text.
  expect(readFileSync(path, 'utf8') + readFileSync(`${path}.bak`, 'utf8')).not.toMatch(/plain of old|secret/)
  expect(start().list()).toContainEqual({ ...home, password: 'plain of old', channelPassword: 'secret' })
})

// Each request repeats the address, so the host key decides: "HOME.example:9987" is still the same
// server and keeps the unreadable password, "evil.example" loses it. Naming the password drops the
// old one too, and a new one lives only in memory while the store is locked.
test.each([
  { when: 'its name changes', change: { nickname: 'Bob' }, later: 'old' },
  { when: 'its address is written otherwise', change: { address: 'HOME.example:9987' }, later: 'old' },
  { when: 'it leads elsewhere', change: { address: 'evil.example' }, later: undefined },
  { when: 'its password is cleared', change: { password: undefined }, later: undefined },
  { when: 'its password changes', change: { password: 'new' }, now: 'new', later: undefined },
])('with a closed secret store, when $when, a bookmark has its password $later later', async (row) => {
  write([official])
  await start().save({ ...home, password: 'old' })
  const [, changed] = await start(false).save({ ...home, ...row.change })
  expect(changed!.password).toBe(row.now)
  expect(readFileSync(path, 'utf8')).not.toContain('new')
  expect(start().list()[1]!.password).toBe(row.later)
})

test('a bookmark that was deleted leaves no password for the next one with its id', async () => {
  write([official])
  await start().save({ ...home, password: 'old' })
  const closed = start(false)
  // Saving forgets secrets only for a bookmark that it finds in the list. After a deletion there
  // is none, so delete() itself has to drop the sealed password.
  await closed.delete('h')
  await closed.save(home)
  expect(start().list()[1]).toEqual(home)
})

// Broken JSON, no list, an incomplete entry and an empty list: the last is valid by its schema,
// but load() also asks for at least one bookmark.
test.each(['{', '{}', '[{"id":"h"}]', '[]'])('a file with %s gives way to a good backup', (text) => {
  writeFileSync(path, text)
  write([official, home], `${path}.bak`)
  expect(start().list()).toEqual([official, home])
})

test('two bookmarks with one id are two', async () => {
  write([official, home, { ...home, label: 'Work' }])
  // The first keeps the id "h" and the second gets another on loading, so one deletion cannot take
  // both.
  const labels = (await start().delete('h')).map(({ label }) => label)
  expect(labels).toEqual([official.label, 'Work'])
})

test('a file with one bad entry is set aside whole', () => {
  write([home, { ...home, address: 7 }])
  // The good entry is not picked out of the bad file. The list begins anew with the default under
  // a random id.
  expect(start().list()).toEqual([{ ...DEFAULT_BOOKMARK, id: expect.any(String) }])
  expect(setAside()).toHaveLength(1)
})

test('an export carries everything to another computer', async () => {
  write([official, { ...home, password: 'pw' }])
  const file = join(folder, 'export.json')
  expect(await start().exportFile(file)).toEqual({ count: 2 })
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual([official, { ...home, password: 'pw' }])

  write([{ ...home, label: 'Mine', defaultChannel: 'Lobby' }])
  const { id: _, ...unknown } = home
  writeFileSync(
    file,
    JSON.stringify([null, 'x', { ...home, password: 'pw' }, unknown, { ...home, address: '' }]),
  )
  // The file on this "other computer" has no public server, so the constructor puts one first. The
  // entry with the known id takes the label "Home" but keeps its own channel, and the one without
  // an id then becomes "Home (1)".
  const [, updated, added, ...others] = await start().importFile(file)
  expect(updated).toEqual({ ...home, password: 'pw', defaultChannel: 'Lobby' })
  expect(added).toMatchObject({ ...unknown, label: 'Home (1)' })
  expect(others).toEqual([])
})

test.each([
  { content: '{"password":"secret', message: 'Ungültiges Favoriten-Format' },
  { content: '{}', message: 'Ungültiges Favoriten-Format' },
  { content: '[{"label":"x"}]', message: 'Keine gültigen Favoriten gefunden' },
])('importing $content fails and changes nothing', async ({ content, message }) => {
  const service = start()
  // Without this wait the file with the default bookmark might not be there yet to compare with.
  await allSaved()
  const before = readFileSync(path, 'utf8')
  const file = join(folder, 'import.json')
  writeFileSync(file, content)
  await expect(service.importFile(file)).rejects.toThrow(message)
  expect(readFileSync(path, 'utf8')).toBe(before)
})
