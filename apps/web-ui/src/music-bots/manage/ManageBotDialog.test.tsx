// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { drawDialogs } from '../../testing/dialogs.tsx'
import { fire, type } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { client } from '../../testing/two-servers.ts'

beforeEach(() => resetStore({ activeConnectionId: 'home', connectionState: 'connected' }))

/**
 * What the pretend server tells of the bot. The size 0 and the unset `deletePlayed` are what the
 * first test expects to see again after a refusal.
 */
const settings = {
  botId: 'u-7',
  name: 'Jukebox',
  channelCommander: false,
  prioritySpeaker: false,
  replayMode: 0,
  // Without a limit.
  maxPlaylistSize: 0,
  deletePlayed: false,
  notifySongChange: false,
}

type Asked = { client?: string; playlistId?: number }

/** The dialog, with a server that knows two playlists. `answer` goes before what it answers by itself. */
async function open(answer: (name: string, payload: Asked) => unknown = () => undefined) {
  // Payloads of the requests that change something, in the order they were made. Reads are left
  // out, so an empty list means that nothing was changed.
  const asked: unknown[] = []
  connectBridge((name, payload) => {
    const request = name.replace('musicBots.', '')
    // Recorded before `answer` runs, so a request that it refuses by throwing is listed too.
    // `editSettings` and `setPermission` match, `getSettings` doesn't.
    if (/^(?:edit|set)/.test(request)) asked.push(payload)
    // Some requests carry a bare id or nothing at all; `Object` makes an object of either, so that
    // a test can destructure it.
    const reply = answer(request, Object(payload))
    if (reply !== undefined) return reply
    if (request === 'getSettings') return settings
    if (request === 'listPlaylists')
      return [
        { id: 3, title: 'Three' },
        { id: 4, title: 'Four' },
      ]
    // Answers whatever is left, such as `getPermissions`, with a bot for which no power has a
    // value.
    return { botId: 'u-7', general: {} }
  })
  const page = await drawDialogs()
  await act(async () =>
    useClientStore.getState().openDialog('manageBotTarget', { id: 'u-7', name: 'Jukebox' }),
  )
  // Compares the whole text of an element, so part of a label isn't enough to find it.
  const named = (text: string) =>
    [...page.querySelectorAll<HTMLElement>('button, label, [data-row]')].find(
      ({ textContent }) => textContent === text,
    )!
  const click = (text: string) => fire(named(text), new MouseEvent('click', { bubbles: true }))
  // React calls `onBlur` on `focusout`, because `blur` itself doesn't bubble.
  const leave = (field: Element) => fire(field, new FocusEvent('focusout', { bubbles: true }))
  const field = (text: string) => named(text).querySelector<HTMLInputElement>('input, textarea')!
  return { page, asked, named, click, leave, field }
}

test('only what was changed is sent, and what is refused goes back', async () => {
  const { page, asked, field, leave, click } = await open((name) => {
    if (name === 'editSettings') throw new Error('Keine Rechte')
  })
  const size = field('Max. Playlist-Größe')
  // Nothing was typed, so there is no draft to send.
  await leave(size)
  expect(asked).toEqual([])
  await type(size, '12')
  await leave(size)
  expect(asked).toEqual([{ botId: 'u-7', maxPlaylistSize: 12 }])
  // The request did go out, yet the field is back at 0, because the refusal restored the old size.
  expect([size.value, page.querySelector('[role="alert"]')!.textContent]).toEqual(['0', 'Keine Rechte'])
  await click('Abgespielte Songs aus der Playlist entfernen')
  expect(field('Abgespielte Songs aus der Playlist entfernen').checked).toBe(false)
})

test('of a bot whose playlist is kept from them, people can still change the rest', async () => {
  // The refusal is a field of a successful answer here, not a failed request, so the settings
  // count as loaded.
  const { page, field } = await open((name) =>
    name === 'getSettings' ? { ...settings, playlistRefusal: 'Keine Rechte' } : undefined,
  )
  const canChange = (text: string) => field(text).matches(':enabled')
  expect(canChange('Music-Bot ist Channel Commander')).toBe(true)
  expect(canChange('Channel-Nachricht bei Songwechsel senden')).toBe(true)
  expect(canChange('Max. Playlist-Größe')).toBe(false)
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Keine Rechte')
})

test('the rights of a person stay theirs, whatever is being typed', async () => {
  const add = 'i_playlist_song_add_power'
  // Gives powers of a person only when one was asked for, and takes the text searched for as their
  // database id.
  const { page, asked, click, leave } = await open((name, { client }) =>
    name === 'getPermissions' && client
      ? { botId: 'u-7', general: {}, clientDatabaseId: Number(client), clientPermissions: { [add]: 5 } }
      : undefined,
  )
  await click('Rechte')
  const search = page.querySelector<HTMLInputElement>('.person-search input')!
  await type(search, '12')
  await click('Suchen')
  // Typed but not searched for: the powers on screen, and the change made below, must still be
  // those of 12.
  await type(search, '34')
  // The last column holds what the person has been given; the single 5 in it is their power to add
  // songs.
  const given = page.querySelectorAll<HTMLInputElement>('td:last-child input')
  const field = [...given].find(({ value }) => value === '5')!
  // Somebody stops in the middle of a number.
  await type(field, '5-')
  // Half a number must send nothing, which is why the list below holds the 75 alone.
  await leave(field)
  await type(field, '75')
  await leave(field)
  expect(asked).toEqual([{ botId: 'u-7', permission: add, value: 75, clientDatabaseId: 12 }])
  expect(page.querySelector('thead')!.textContent).toContain('12')
})

test('somebody on the server is found by name', async () => {
  const searched: (string | undefined)[] = []
  const { page, click } = await open((name, asked) => {
    if (name === 'getPermissions') searched.push(asked.client)
  })
  // The unique id sits in `meta`, and it is what the read has to get in place of the nickname.
  const bob = { ...client(5, 'Bob'), meta: { nickname: 'Bob', uid: 'uid-Bob' } }
  await act(async () => useClientStore.setState({ tree: [bob] }))
  await click('Rechte')
  // The spaces and the small letters show that the name is trimmed and compared regardless of
  // case.
  await type(page.querySelector('.person-search input')!, ' bob ')
  await click('Suchen')
  // Opening the tab has already made a read with an empty search, so it is the last one that
  // counts.
  expect(searched.at(-1)).toBe('uid-Bob')
})

test('the texts of one playlist never reach the next', async () => {
  // Keeps the resolver of each read that is still waiting, so that the test decides in which order
  // the answers arrive.
  const late = new Map<number, (info: object) => void>()
  const { named, click, field } = await open((name, { playlistId }) =>
    name === 'getPlaylistInfo' ? new Promise((resolve) => late.set(playlistId!, resolve)) : undefined,
  )
  const tell = (id: number, playlist_title: string) => act(async () => late.get(id)!({ playlist_title }))
  const save = () => named('Speichern') as HTMLButtonElement
  await click('Playlists')
  // Playlist 3 was selected by itself as the first row. This click replaces its details while
  // their read is still open.
  await click('Four')
  expect(save().disabled).toBe(true)
  // The answer for 3 comes after its details have gone: it must neither change the title nor
  // enable saving.
  await tell(3, 'Three!')
  expect([field('Titel').value, save().disabled]).toEqual(['Four', true])
  await tell(4, 'Four!')
  expect([field('Titel').value, save().disabled]).toEqual(['Four!', false])
})
