// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import type { ShowContextMenuRequest } from '@brondal/shared/context-menu/records.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { upsertContact } from '../contacts/contacts.ts'
import { DEFAULT_IGNORE } from '../contacts/defaults.ts'
import { ConfirmDialogHost } from '../dialogs/ConfirmDialogHost.tsx'
import { followTyping, typingNow } from '../keyboard/typing.ts'
import { eventSetting } from '../notifications/event-settings.ts'
import { webAddressOf } from '../pictures/testing.ts'
import { writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { pendingTextInput, settleTextInput } from '../text-input/request.ts'
import { ChatPanel } from './ChatPanel.tsx'

const bob: TreeNode = {
  id: 'u-5',
  type: 'user',
  name: 'Bob',
  parentId: 'ch-1',
  meta: { clid: 5, uid: 'bob=', nickname: 'Bob' },
}
const tree: TreeNode[] = [
  {
    id: 'server-root',
    type: 'server',
    name: 'Home',
    parentId: null,
    children: [
      { id: 'ch-1', type: 'channel', name: 'Lobby', parentId: null, flags: ['password'], children: [bob] },
    ],
  },
]

const line = (message: Partial<ChatMessage>): ChatMessage => ({
  ...{
    id: 'm1',
    channelId: 'ch-1',
    timestamp: 1000,
    author: 'Bob',
    authorClid: 5,
    authorUid: 'bob=',
    text: 'hi',
  },
  ...message,
})

/** What people choose in the next menu. */
let choice: string | null
let menus: string[][]
let main: ReturnType<typeof connectBridge>

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: 1_000_000 })
  choice = null
  menus = []
  main = connectBridge((name, payload) => {
    if (name === 'contextMenu.show') {
      menus.push((payload as ShowContextMenuRequest).items.flatMap(({ id }) => id ?? []))
      return choice
    }
    return name === 'chat.getMessages' ? useClientStore.getState().chatMessages : undefined
  })
  resetStore({
    connectionState: 'connected',
    activeConnectionId: 'tab-1',
    tree,
    chatTabs: ['server-root', 'ch-1', 'pm-uid-bob%3D'],
    activeChatChannelId: 'ch-1',
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const show = (...chatMessages: ChatMessage[]) => act(async () => useClientStore.setState({ chatMessages }))
const open = (activeChatChannelId: string) =>
  act(async () => useClientStore.setState({ activeChatChannelId }))
const click = (element: Element | null | undefined) =>
  fire(element!, new MouseEvent('click', { bubbles: true }))
const openMenu = (element: Element | null) =>
  fire(element!, new MouseEvent('contextmenu', { bubbles: true, clientX: 9, clientY: 9 }))
const sentTo = (name: string) =>
  main.invoke.mock.calls.filter(([sent, , id]) => sent === name && id === 'tab-1').map(([, sent]) => sent)

test('a line is written for the others, and a draft stays in its conversation', async () => {
  const page = await draw(<ChatPanel />)
  const field = page.querySelector('textarea')!
  const press = (init: KeyboardEventInit) =>
    fire(field, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...init }))
  await type(field, ' ')
  await press({})
  await type(field, '**one**\ntwo\n')
  await press({ shiftKey: true })
  await press({ isComposing: true })
  expect(sentTo('chat.send')).toEqual([])
  await press({})
  expect(sentTo('chat.send')).toEqual([{ channelId: 'ch-1', text: '[b]one[/b]\ntwo' }])
  expect(field.value).toBe('')

  main.invoke.mockRejectedValueOnce(new Error('gone'))
  await type(field, 'refused')
  await press({})
  expect(field.value).toBe('refused')

  const lost = Promise.withResolvers<never>()
  for (const text of ['one', 'two']) {
    main.invoke.mockReturnValueOnce(lost.promise)
    await type(field, text)
    await press({})
  }
  await type(field, 'begun')
  await act(async () => lost.reject(new Error('gone')))
  expect(field.value).toBe('one\ntwo\nbegun')

  await type(field, `${'x'.repeat(8185)} **x**`)
  await press({})
  expect(sentTo('chat.send')).toHaveLength(4)
  expect(page.querySelector('.chat-composer output')!.textContent).toMatch(/8194 von höchstens 8192/)

  main.invoke.mockRejectedValueOnce({ key: 'chat.password' })
  await type(field, 'sesame')
  await press({})
  expect(field.value).toBe('')

  await type(field, 'begun')
  await open('server-root')
  expect(field.value).toBe('')
  await open('ch-1')
  expect(field.value).toBe('begun')
})

test('whoever loses the server writes on, and sends it when they are back', async () => {
  useClientStore.setState({ serverInfo: { name: 'Home', uniqueId: 'home=' } as ServerInfo })
  const page = await draw(<ChatPanel />)
  const field = page.querySelector('textarea')!
  const change = (state: Partial<ReturnType<typeof useClientStore.getState>>) =>
    act(async () => useClientStore.setState(state))
  const enter = () => fire(field, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  field.focus()
  await type(field, 'be')
  await change({ connectionState: 'reconnecting', tree: [] })
  expect([document.activeElement, field.readOnly]).toEqual([field, false])
  await type(field, 'begun')
  await enter()
  expect([sentTo('chat.send'), page.querySelector('.chat-composer output')!.textContent]).toEqual([
    [],
    'Nicht verbunden',
  ])
  await change({ connectionState: 'connected', tree })
  await enter()
  expect(sentTo('chat.send')).toEqual([{ channelId: 'ch-1', text: 'begun' }])

  // On the way to the next server people write to all who are there. Nobody knows its channels yet.
  await change({ connectionState: 'connecting', serverInfo: null })
  expect([document.activeElement, field.readOnly]).toEqual([field, true])
  await change({ activeChatChannelId: 'server-root' })
  expect(field.readOnly).toBe(false)
})

test('the chat of a channel that people have left says so, and sends nothing', async () => {
  const page = await draw(<ChatPanel />)
  const field = page.querySelector('textarea')!
  const button = [...page.querySelectorAll('button')].at(-1)!
  await type(field, 'begun')
  const own = (parentId: string): TreeNode => ({ ...bob, id: 'u-1', parentId, flags: ['self'] })
  for (const [parentId, says] of [
    ['ch-2', 'Du bist nicht in diesem Channel. Betritt ihn, um hier zu schreiben.'],
    ['ch-1', ''],
  ] as const) {
    await act(async () => useClientStore.setState({ tree: [...tree, own(parentId)] }))
    expect(page.querySelector('.chat-composer output')!.textContent).toBe(says)
    expect([field.value, field.readOnly, button.disabled]).toEqual(['begun', false, says !== ''])
  }
})

test('whoever opens a chat with somebody can write at once', async () => {
  const page = await draw(<ChatPanel />)
  await act(() => useClientStore.getState().handleContextAction('user.chat', bob))
  expect(document.activeElement).toBe(page.querySelector('textarea'))
  expect(useClientStore.getState().activeChatChannelId).toBe('pm-uid-bob%3D')
})

test('whatever people do in the chat with the mouse, they write on', async () => {
  const page = await draw(<ChatPanel />)
  await show(line({}))
  const emojis = page.querySelector<HTMLElement>('.chat-emoji-button')!
  const uses = {
    'a menu': () =>
      fire(page.querySelector('.chat-line')!, new MouseEvent('contextmenu', { bubbles: true, button: 2 })),
    'a closed chat': () =>
      fire(page.querySelector('.chat-tab .quiet')!, new MouseEvent('click', { bubbles: true, detail: 1 })),
    'the emoji picker': async () => {
      await click(emojis)
      await fire(window, new KeyboardEvent('keydown', { key: 'Escape' }))
    },
  }
  for (const [name, use] of Object.entries(uses)) {
    emojis.focus()
    await use()
    expect(document.activeElement, name).toBe(page.querySelector('textarea'))
  }

  // To copy something, they leave the keyboard in the log.
  const log = page.querySelector<HTMLElement>('[role=log]')!
  log.focus()
  await fire(log, new KeyboardEvent('keydown', { key: 'c', ctrlKey: true, bubbles: true }))
  expect([document.activeElement, typingNow()]).toEqual([log, 'emptyMessage'])
  await fire(log, new KeyboardEvent('keydown', { key: 'm', bubbles: true }))
  expect(document.activeElement).toBe(page.querySelector('textarea'))
})

test('only the partner of a private chat hears that people write, and not at every key', async () => {
  const page = await draw(<ChatPanel />)
  const field = page.querySelector('textarea')!
  await type(field, 'a')
  await open('pm-uid-bob%3D')
  for (const text of [' ', 'b', 'bc']) await type(field, text)
  expect(sentTo('connection.sendPrivateChatStatus')).toEqual([
    { channelId: 'pm-uid-bob%3D', status: 'composing' },
  ])
  vi.advanceTimersByTime(2500)
  await type(field, 'bcd')
  expect(sentTo('connection.sendPrivateChatStatus')).toHaveLength(2)
})

test('only the lines of the open conversation are shown, and only peers write markup', async () => {
  const page = await draw(<ChatPanel />)
  await show(
    line({ text: '[b]<b>x</b>[/b]' }),
    line({ id: 'm2', channelId: 'server-root' }),
    line({ id: 'm3', connectionId: 'tab-2' }),
    line({ id: 'm4', system: true, text: '[URL=client://5/bob=~Bob]Bob[/URL] said [b]x[/b]' }),
  )
  const lines = [...page.querySelectorAll('.chat-line')]
  expect(lines.map((shown) => shown.textContent)).toEqual([
    '<vor 16 Minuten> Bob: <b>x</b>',
    '<vor 16 Minuten> Bob said [b]x[/b]',
  ])
  await click(lines[1]!.querySelector('button'))
  expect(menus[0]).toContain('user.copy')
})

test('at midnight, the lines that are there become those of yesterday', async () => {
  writeSetting('brondal.settings.chat.fixedTimestamp', true)
  vi.useFakeTimers({
    toFake: ['Date', 'setInterval', 'clearInterval'],
    now: new Date(2026, 2, 30, 23, 59, 50),
  })
  const page = await draw(<ChatPanel />)
  await show(line({ timestamp: new Date(2026, 2, 30, 20, 15).getTime() }))
  expect(page.textContent).not.toContain('gestern')
  await act(async () => vi.advanceTimersByTime(30_000))
  expect(page.textContent).toContain('gestern')
})

test('nobody reads people or events that they ignore, and everybody sees what concerns them, also in older lines', async () => {
  const page = await draw(<ChatPanel />)
  const self = { id: 'u-1', type: 'user', name: 'Ada', parentId: 'ch-1', flags: ['self'] } as const
  await act(async () => useClientStore.setState({ tree: [...tree, { ...self, flags: ['self'] }] }))
  const older = { authorClid: undefined, authorUid: undefined }
  await show(
    line({ ...older, text: 'Ada?' }),
    line({ id: 'm2', author: 'Eve', authorUid: 'eve=', text: 'Hi ada' }),
  )
  const lines = () => [...page.querySelectorAll('.chat-line')].map(({ className }) => className)
  expect(lines()).toEqual(Array(2).fill('chat-line highlighted'))
  const ignore = { ...DEFAULT_IGNORE, serverChannelChat: true }
  await act(async () => void upsertContact('bob=', { ignore }))
  expect(lines()).toHaveLength(1)

  await show(line({ system: true, kind: 'moved-kicked' }), line({ id: 'm2', system: true }))
  await act(async () => void writeSetting(eventSetting('moved-kicked', 'log'), false))
  expect(lines()).toHaveLength(1)
})

test('what people have missed stays marked until they see it', async () => {
  const page = await draw(<ChatPanel />)
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const isMarked = () => page.querySelector('[aria-selected=true]')!.className === 'unread'
  const miss = () => act(async () => useClientStore.setState({ unreadChatTabs: ['ch-1'] }))
  await miss()
  expect(isMarked()).toBe(true)
  hasFocus.mockReturnValue(true)
  await fire(window, new Event('focus'))
  expect(isMarked()).toBe(false)

  const lines = page.querySelector('.chat-lines')!
  const scrollTo = (top: number) => {
    lines.scrollTop = top
    return fire(lines, new Event('scroll'))
  }
  lines.scrollTo = (() => scrollTo(0)) as typeof lines.scrollTo
  await scrollTo(-500)
  await miss()
  expect(isMarked()).toBe(true)
  await click(page.querySelector('.chat-newest'))
  expect([isMarked(), page.querySelector('.chat-newest')]).toEqual([false, null])
})

test('far above the end, lines are drawn when people scroll near them or select all, and never while they type', async () => {
  const near = new Set<() => void>()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      tell: () => void
      constructor(hear: (seen: { isIntersecting: boolean }[]) => void) {
        this.tell = () => hear([{ isIntersecting: true }])
      }
      observe = () => near.add(this.tell)
      disconnect = () => near.delete(this.tell)
    },
  )
  const page = await draw(<ChatPanel />)
  await show(...Array.from({ length: 450 }, (_, index) => line({ id: `m${index}` })))
  const log = page.querySelector('[role=log]')!
  const linesNear = async () => {
    await act(async () => [...near].at(-1)?.())
    return page.querySelectorAll('.chat-line').length
  }
  for (const [text, lines] of [
    ['a', 150],
    ['ab', 250],
  ] as const) {
    await type(page.querySelector('textarea')!, text)
    expect(await linesNear()).toBe(lines)
    await fire(log, new WheelEvent('wheel', { bubbles: true }))
    expect(await linesNear()).toBe(lines + 100)
  }
  await fire(log, new KeyboardEvent('keydown', { key: 'a', ctrlKey: true, bubbles: true }))
  expect(page.querySelectorAll('.chat-line')).toHaveLength(450)
  vi.unstubAllGlobals()
})

test('whoever writes next gets no click that was meant for somebody else', async () => {
  const page = await draw(<ChatPanel />)
  const { activeChatChannelId: before } = useClientStore.getState()
  const moves = vi.spyOn(Element.prototype, 'scrollIntoView')
  await fire(page.querySelector('[role=tab]')!, new PointerEvent('pointermove', { bubbles: true }))
  await act(async () => useClientStore.setState({ unreadChatTabs: ['pm-uid-bob%3D', 'server-root'] }))
  expect(moves).not.toHaveBeenCalled()
  const [eve, bob] = page.querySelectorAll<HTMLElement>('.chat-tab:has(.unread)')
  expect(Number(bob!.style.zIndex)).toBeGreaterThan(Number(eve!.style.zIndex))
  const press = (tab: HTMLElement, detail: number, button = '[role=tab]') =>
    fire(tab.querySelector(button)!, new MouseEvent('click', { bubbles: true, detail }))
  // The second click on the cross of the chat before.
  await press(bob!, 2, '.quiet')
  expect(useClientStore.getState().chatTabs).toContain('pm-uid-bob%3D')
  await press(bob!, 1)
  await press(eve!, 2)
  expect(useClientStore.getState().activeChatChannelId).toBe('pm-uid-bob%3D')
  // Back by a key, while the pointer still lies there.
  expect(moves).toHaveBeenCalledTimes(1)
  await act(async () => useClientStore.getState().activateChat(before!))
  expect(moves).toHaveBeenCalledTimes(2)
  // A finger pushes the tabs.
  for (const event of ['pointermove', 'pointercancel', 'pointerout'])
    await fire(eve!.querySelector('[role=tab]')!, new PointerEvent(event, { bubbles: true }))
  expect(moves).toHaveBeenCalledTimes(2)
})

test('a link to a client opens the menu of that client only', async () => {
  const page = await draw(<ChatPanel />)
  await show(line({ text: '[url=client://5/eve=~Eve]Eve[/url] [url=client://x]nobody[/url]' }))
  const [eve, nobody] = page.querySelectorAll('[data-client-href]')
  choice = 'user.chat'
  const handleContextAction = vi.fn()
  useClientStore.setState({ handleContextAction })
  await openMenu(eve!)
  await click(nobody)
  // Client id 5 is Bob by now.
  expect(handleContextAction).toHaveBeenCalledExactlyOnceWith(
    'user.chat',
    expect.objectContaining({ id: 'offline-uid-eve%3D' }),
  )
})

test('nobody is taken for somebody else because others have called a link so', async () => {
  const page = await draw(<ChatPanel />)
  const links = ['5/bob=~Ada]Ada', '5/bob=~Bob]Bob', '0/gone~Eve]Eve'].map(
    (to) => `[url=client://${to}[/url]`,
  )
  await show(line({ text: links.join(' ') }))
  for (const link of page.querySelectorAll('[data-client-href]')) await openMenu(link)
  await click(page.querySelector('button.chat-client-link'))
  const shown = main.invoke.mock.calls.flatMap(([name, menu]) =>
    name === 'contextMenu.show' ? [(menu as ShowContextMenuRequest).items] : [],
  )
  // Lines also move up under the pointer.
  expect(shown.map(([first]) => first)).toMatchObject([
    { label: 'Bob' },
    { label: 'Bob' },
    { id: 'user.chat' },
    { label: 'Bob' },
  ])
  expect(shown[2]).toContainEqual(expect.objectContaining({ id: 'user.ban', enabled: false }))
})

test('without a mouse, people get to every line and its menu', async () => {
  const page = await draw(<ChatPanel />)
  await show(line({}), line({ id: 'm2', system: true }))
  const log = page.querySelector<HTMLElement>('[role=log]')!
  log.focus()
  expect(document.activeElement).toBe(log)
  await fire(log, new KeyboardEvent('keydown', { key: 'ArrowUp', bubbles: true }))
  const author = page.querySelector('[data-chat-message-id=m1] button')
  expect(document.activeElement).toBe(author)
  // As the menu key reports it.
  await fire(author!, new MouseEvent('contextmenu', { bubbles: true, button: -1 }))
  expect(menus).toEqual([expect.arrayContaining(['chat.deleteMessage'])])
})

test('a line is deleted by the time of the server, with the password of its channel', async () => {
  const page = await draw(
    <>
      <ChatPanel />
      <ConfirmDialogHost />
    </>,
  )
  await show(line({ timestamp: 1234 }), line({ id: 'm2', system: true }))
  choice = 'chat.deleteMessage'
  const shown = (id: string) => page.querySelector(`[data-chat-message-id=${id}]`)
  const confirm = () => act(async () => page.querySelector('form')!.requestSubmit())
  const enterPassword = (text: string | null) =>
    act(async () => settleTextInput(pendingTextInput()!.id, text))

  await openMenu(shown('m1'))
  await confirm()
  await enterPassword(null)
  await openMenu(shown('m1'))
  await confirm()
  // People have gone to another server, where the channel is another one.
  await act(async () => useClientStore.setState({ activeConnectionId: 'tab-2' }))
  await act(async () => useClientStore.setState({ activeConnectionId: 'tab-1' }))
  expect(sentTo('chat.deleteMessage')).toEqual([])

  await openMenu(shown('m1'))
  await confirm()
  await enterPassword('hunter2')
  expect(sentTo('chat.deleteMessage')).toEqual([{ channelId: 'ch-1', timestamp: 1234, password: 'hunter2' }])

  // The server would delete the line before our own note.
  choice = null
  await openMenu(shown('m2'))
  expect(menus.map((entries) => entries.includes('chat.deleteMessage'))).toEqual([true, true, true, false])
})

test('when a conversation goes, its successor or the chat of the server opens', async () => {
  const page = await draw(<ChatPanel />)
  const field = page.querySelector('textarea')!
  field.focus()
  await open('pm-5')
  expect(useClientStore.getState().activeChatChannelId).toBe('pm-uid-bob%3D')
  expect(document.activeElement).toBe(field)
  followTyping()
  await type(field, 'between us')

  // Whoever writes in a channel that goes does not write on to the whole server.
  const self: TreeNode = { ...bob, id: 'u-1', flags: ['self'] }
  await act(async () => useClientStore.setState({ tree: [...tree, self], activeChatChannelId: 'ch-9' }))
  expect(useClientStore.getState().activeChatChannelId).toBe('ch-9')
  expect([document.activeElement, field.readOnly, field.placeholder]).toEqual([
    field,
    true,
    'Diesen Channel gibt es nicht mehr',
  ])
  act(() => field.blur())
  await open('ch-8')
  expect(useClientStore.getState().activeChatChannelId).toBe('server-root')
  // Nor does the keyboard come there by itself while they type.
  act(() => useClientStore.getState().askToWrite())
  expect(document.activeElement).not.toBe(field)
  await fire(page, new Event('pointerdown', { bubbles: true }))
  act(() => useClientStore.getState().askToWrite())
  expect(document.activeElement).toBe(field)
})

test('an image is loaded when people ask for it, or by the setting', async () => {
  const page = await draw(<ChatPanel />)
  const linked = line({ text: 'https://x.example/a.png' })
  await show(linked)
  expect(page.querySelector('img')).toBeNull()
  await click(page.querySelector('.chat-images button'))
  await click(page.querySelector('.chat-images button'))
  expect(webAddressOf(document.querySelector('dialog img'))).toBe('https://x.example/a.png')
  await click(document.querySelector('dialog img'))
  expect(document.querySelector('dialog')).not.toBeNull()
  await click(document.querySelector('dialog button'))
  expect(document.querySelector('dialog')).toBeNull()

  localStorage.setItem('brondal.settings.chat.autoLoadImages', 'true')
  await show({ ...linked, id: 'm2' })
  await fire(page.querySelector('.chat-images img')!, new Event('error'))
  expect(page.querySelector('.chat-images img')).toBeNull()
  await click(page.querySelector('.chat-images button'))
  expect(page.querySelector('.chat-images img')).not.toBeNull()
})
