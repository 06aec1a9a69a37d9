import { soon } from '@brondal/shared/testing/soon.ts'
import { createBroker, createClient, type DBusBroker, type MessageBus } from 'dbus-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TrayLook } from './contract.ts'
import { openLinuxTray } from './linux-tray.ts'

const WATCHER = 'org.kde.StatusNotifierWatcher'
const ITEM = { path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' }
const MENU = { path: '/StatusNotifierMenu', interface: 'com.canonical.dbusmenu' }

const onLinux = test.runIf(process.platform === 'linux')

let bus: DBusBroker
let panel: MessageBus
/** The icons that the panel has heard of. */
let items: string[]
/** What the icon has told it. */
let signals: string[]

beforeEach(async () => {
  bus = createBroker()
  const address = await new Promise<string>((resolve) => bus.listen({}, (_, address) => resolve(address)))
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address)
  items = []
  signals = []
  panel = createClient({ busAddress: address })
  panel.exportInterface(
    {
      RegisterStatusNotifierItem: (name: string) => void items.push(name),
      IsStatusNotifierHostRegistered: true,
    },
    '/StatusNotifierWatcher',
    {
      name: WATCHER,
      methods: { RegisterStatusNotifierItem: ['s', '', [], []] },
      properties: { IsStatusNotifierHostRegistered: 'b' },
    },
  )
  for (const { interface: name } of [ITEM, MENU]) await panel.addMatch(`type='signal',interface='${name}'`)
  panel.connection.on('message', ({ path, member }) => {
    if (path === ITEM.path || path === MENU.path) signals.push(member!)
  })
})
afterEach(async () => {
  await panel.close()
  await new Promise<void>((resolve) => bus.close(resolve))
  vi.unstubAllEnvs()
})

const ask = (about: typeof ITEM, member: string, signature = '', ...body: unknown[]) =>
  panel.invoke({ destination: items.at(-1)!, ...about, member, signature, body })
const read = (name: string) =>
  ask({ ...ITEM, interface: 'org.freedesktop.DBus.Properties' }, 'Get', 'ss', ITEM.interface, name)

const look = (tooltip: string, color: number): TrayLook => ({
  tooltip,
  images: [{ size: 1, rgba: new Uint8Array([color, 2, 3, 4]) }],
  entries: [],
})

onLinux('the icon comes with each panel, and tells it only what has changed', async () => {
  const seen: boolean[] = []
  const clicked = vi.fn()
  const first = look('Small\n<b>T\0ea & cake', 1)
  const tray = await openLinuxTray('Small', first, { clicked, seen: (now) => seen.push(now) })
  expect(seen).toEqual([])

  await panel.requestName(WATCHER, 0)
  await soon(() => expect(seen).toEqual([true]))
  expect(await read('ToolTip')).toEqual(['', [], 'Small', '&lt;b&gt;Tea &amp; cake'])
  expect(await read('IconPixmap')).toEqual([[1, 1, Buffer.from([4, 1, 2, 3])]])
  await ask(ITEM, 'Activate', 'ii', 0, 0)
  expect(clicked).toHaveBeenCalledOnce()

  await panel.releaseName(WATCHER)
  await soon(() => expect(seen).toEqual([true, false]))
  await panel.requestName(WATCHER, 0)
  await soon(() => expect([seen.length, items.length]).toEqual([3, 2]))

  tray.show({ ...first })
  const { images } = look('', 9)
  for (const color of [6, 7, 8]) tray.show({ ...first, images: look('', color).images })
  tray.show({ ...first, images })
  await soon(async () => expect(await read('IconPixmap')).toEqual([[1, 1, Buffer.from([4, 9, 2, 3])]]))
  expect(signals).toEqual(['NewIcon', 'NewIcon'])
  tray.close()
})

onLinux('entries are chosen in every way that panels know', async () => {
  await panel.requestName(WATCHER, 0)
  const chosen: string[] = []
  const entry = (label: string, isEnabled = true) => ({
    label,
    isEnabled,
    choose: () => void chosen.push(label),
  })
  const entries = [entry('a_b'), 'separator', entry('off', false)] as const
  const tray = await openLinuxTray('Small', { ...look('', 1), entries }, { clicked() {}, seen() {} })
  const root = { 'children-display': 'submenu' }
  expect(await ask(MENU, 'GetGroupProperties', 'aias', [], [])).toEqual([
    [0, root],
    [1, { label: 'a__b', enabled: true }],
    [2, { type: 'separator' }],
    [3, { label: 'off', enabled: false }],
  ])

  tray.show({ ...look('', 1), entries: [...entries] })
  tray.show({ ...look('', 1), entries: [entries[0], 'separator', entry('on')] })
  const event = (id: number) => [id, 'clicked', ['s', ''], 0]
  await ask(MENU, 'Event', 'isvu', ...event(3))
  await ask(MENU, 'EventGroup', 'a(isvu)', [event(1), event(2), event(77)])
  expect(chosen).toEqual(['on', 'a_b'])
  expect(signals.filter((name) => name === 'LayoutUpdated')).toHaveLength(1)
  tray.close()
})

onLinux('without a bus there is no tray, and nothing else happens', async () => {
  for (const address of ['', 'unix:path=/nowhere']) {
    vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address)
    await expect(openLinuxTray('Small', look('', 1), { clicked() {}, seen() {} })).rejects.toThrow()
  }
})
