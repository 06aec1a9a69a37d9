// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { ChannelEditDialog } from './ChannelEditDialog.tsx'
import { defaultDetails } from './form.ts'

/**
 * The only channel there is. The first test expects a new one to be placed behind it.
 */
const lobby: TreeNode = { id: 'ch-1', type: 'channel', name: 'Lobby', parentId: null }
const tree: TreeNode[] = [
  { id: 'server-root', type: 'server', name: 'Home', parentId: null, children: [lobby] },
]
/**
 * A full answer of the server; the tests overwrite single fields of it.
 */
const lobbyDetails = { ...defaultDetails('Lobby'), channelId: 'ch-1', orderAfterChannelId: '', siblings: [] }

beforeEach(() => resetStore({ activeConnectionId: 'home', tree }))

/** The window with this address, on a server that answers so. */
async function open(address: string, answers: Record<string, (payload: never) => unknown>) {
  // This must come before the drawing: the editor looks for begun work under the hash as soon as
  // it is made.
  window.location.hash = `channel-edit?${address}`
  const close = vi.spyOn(window, 'close').mockReturnValue()
  // The spy may be the one from the test before, with its calls still counted.
  close.mockClear()
  // A message without an answer here gets null, which the editor takes as "nothing told" for the
  // server settings and the channel type.
  const { invoke, emit } = connectBridge((name, payload) => answers[name]?.(payload as never) ?? null)
  const page = await draw(<ChannelEditDialog />)
  // All panels are in the page, hidden or not, so fields of other tabs are found without opening
  // them. The first label that starts with the name wins.
  const field = <Field extends HTMLElement = HTMLInputElement>(name: string) =>
    [...page.querySelectorAll('label')]
      .find(({ textContent }) => textContent.startsWith(name))!
      .querySelector<Field>('input, textarea')!
  return {
    page,
    emit,
    close,
    field,
    // The async act also lets the promises settle that a click sets off.
    press: (name: string) =>
      act(async () =>
        [...page.querySelectorAll('button')].find((button) => button.textContent === name)!.click(),
      ),
    asked: (name: string) =>
      invoke.mock.calls.filter((call) => call[0] === name).map(([, payload]) => payload),
    hint: () => page.querySelector('footer span')?.textContent,
  }
}

test('a channel whose powers were refused is there, and is not made a second time', async () => {
  const created = { channelId: 'ch-7', error: 'Betreten: zu viel' }
  // What the server holds. It stays 0 after the creation, as the powers were refused.
  let join = 0
  const { page, field, press, asked, close } = await open('mode=create', {
    'connection.createChannel': () => created,
    'connection.getChannelEditDetails': () => ({
      ...{ ...lobbyDetails, channelId: 'ch-7', name: 'Den' },
      neededPowers: { ...lobbyDetails.neededPowers, join },
    }),
    'connection.editChannel': ({ neededPowers }: { neededPowers: { join: number } }) => {
      join = neededPowers.join
    },
    // This window stays as it is: nothing changes its address.
    'app.openChannelEditWindow': () => Promise.reject(new Error('no')),
  })
  // The spaces are there to show that the name is sent without them.
  await type(field('Name'), ' Den ')
  await type(field('Betreten'), '60')
  await press('OK')
  expect(asked('connection.createChannel')).toMatchObject([
    {
      name: 'Den',
      orderAfterChannelId: 'ch-1',
      channelType: 'permanent',
      neededPowers: { join: 60, view: 0 },
    },
  ])
  // The address does not change here, so the editor loads the new channel itself. The error must
  // outlive that load.
  expect(page.querySelector('[role=alert]')?.textContent).toBe(created.error)
  expect(close).not.toHaveBeenCalled()

  await type(field('Betreten'), '50')
  await press('OK')
  expect(asked('connection.createChannel')).toHaveLength(1)
  // The form kept 60 through the load, as a touched power. Now 50 stands against the server's 0,
  // and nothing else differs.
  expect(asked('connection.editChannel')).toEqual([{ channelId: 'ch-7', neededPowers: { join: 50 } }])
  expect(close).toHaveBeenCalledOnce()
})

test('what people type stays, while the server is slow to load and to save', async () => {
  const loaded = Promise.withResolvers<void>()
  const saved = Promise.withResolvers<void>()
  const { field, press, asked, close, hint } = await open('mode=edit&channelId=ch-1&name=Lobby', {
    'connection.getChannelEditDetails': async ({ refresh }: { refresh: boolean }) => {
      // The editor asks twice, first for what is cached, then for a fresh answer. Only the second
      // one waits.
      if (refresh) await loaded.promise
      return { ...lobbyDetails, topic: 'Old', phoneticName: refresh ? 'fresh' : 'cached' }
    },
    'connection.editChannel': () => saved.promise,
  })
  await type(field('Thema'), 'New')
  await press('OK')
  // The cached answer already fills the form, yet OK sends nothing before the fresh one has come.
  expect([asked('connection.editChannel'), hint()]).toEqual([[], 'Lade…'])
  await act(async () => loaded.resolve())
  // The touched topic stays, while the untouched name takes the fresh value.
  expect([field('Thema').value, field('Phonetischer Name').value]).toEqual(['New', 'fresh'])

  await press('OK')
  // The first save is still under way, with "New" in it.
  await type(field('Thema'), 'Newer')
  await act(async () => saved.resolve())
  // "Newer" was not part of what was sent, so it still counts as unsaved and keeps the window
  // open.
  expect([hint(), close.mock.calls.length]).toEqual(['Ungespeicherte Änderungen', 0])
  await press('OK')
  expect(asked('connection.editChannel')).toEqual([
    { channelId: 'ch-1', topic: 'New' },
    { channelId: 'ch-1', topic: 'Newer' },
  ])
  expect(close).toHaveBeenCalledOnce()
})

test('a description comes back from its own window alone, and one that cannot be read stays as it is', async () => {
  let description: string | null = 'Old'
  const answers = { 'connection.getChannelEditDetails': () => ({ ...lobbyDetails, description }) }
  const { emit, page, field, asked } = await open('mode=edit&channelId=ch-1', answers)
  await act(async () => page.querySelector<HTMLElement>('[title="Beschreibung bearbeiten"]')!.click())
  // The id of this editor, which the answer has to bear.
  const [{ source }] = asked('app.openChannelDescriptionWindow') as [{ source: string }]
  const apply = (source: string, description: string) =>
    act(async () => emit('app.channelDescriptionApplied', { source, description }))
  await apply(source, 'New')
  // Another source means another editor, so this text must not arrive.
  await apply('another', 'Foreign')
  expect(field<HTMLTextAreaElement>('Beschreibung:').value).toBe('New')

  description = null
  // Begun work is kept by address. The other name gives this window a fresh start.
  const hidden = await open('mode=edit&channelId=ch-1&name=again', answers)
  expect(hidden.page.querySelector('textarea')).toBeNull()
  expect(hidden.page.textContent).toContain('Die Beschreibung ließ sich nicht lesen')
})
