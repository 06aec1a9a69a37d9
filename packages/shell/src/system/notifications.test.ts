/*
 * Runs a message bus of its own with a small desktop service on it, and checks what
 * `showNotification` sends there and how its promises end. The service keeps what it was told in
 * `shown`, and the tests play the user by sending signals with `tell`. Bus, service and maps are
 * made anew for each test, and closing the bus afterwards makes the tested module drop its
 * connection.
 */
import { soon } from '@brondal/shared/testing/soon.ts'
import { createBroker, createClient, type DBusBroker, type MessageBus } from 'dbus-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showNotification } from './notifications.ts'

const NAME = 'org.freedesktop.Notifications'
const PATH = '/org/freedesktop/Notifications'

let bus: DBusBroker
let desktop: MessageBus
let abilities: string[]
/** What the desktop shows, by the numbers that it has given. */
let shown: Map<number, { from: string; title: string; text: string; hints: object }>

beforeEach(async () => {
  bus = createBroker()
  const address = await new Promise<string>((resolve) => bus.listen({}, (_, address) => resolve(address)))
  // The tested module connects at its first notification, so the address has to be in place before
  // a test shows one.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address)
  abilities = ['body', 'body-markup']
  shown = new Map()
  desktop = createClient({ busAddress: address })
  await desktop.requestName(NAME, 0)
  let last = 0
  const service = {
    GetCapabilities: () => abilities,
    Notify(
      from: string,
      replaced: number,
      _: string,
      title: string,
      text: string,
      __: string[],
      hints: object,
    ) {
      // Zero asks for a new number; any other number is kept, and its notification overwritten.
      const id = replaced || ++last
      shown.set(id, { from, title, text, hints })
      return id
    },
    CloseNotification: (id: number) => void shown.delete(id),
  }
  desktop.exportInterface(service, PATH, {
    name: NAME,
    methods: {
      GetCapabilities: ['', 'as', [], []],
      Notify: ['susssasa{sv}i', 'u', [], []],
      CloseNotification: ['u', '', [], []],
    },
  })
})
afterEach(async () => {
  await desktop.close()
  await new Promise<void>((resolve) => bus.close(resolve))
  vi.unstubAllEnvs()
})

const tell = (news: string, signature: string, ...values: unknown[]) =>
  desktop.sendSignal(PATH, NAME, news, signature, values)

const show = (text: string, name = '') => showNotification({ title: 'Ada', text, name }, 'Small')

test.runIf(process.platform === 'linux')('the desktop shows one notification for a name', async () => {
  const rgba = new Uint8Array([1, 2, 3, 4])
  const image = { width: 1, height: 1, rgba }
  const first = showNotification({ title: 'A\0da', text: '<b>Tea</b> & cake', name: 'ada', image }, 'Small')
  await soon(() => expect(shown.size).toBe(1))
  // The NUL is gone from the title. The image has 1 × 4 = 4 bytes a row, then alpha, 8 bits a
  // sample and 4 channels.
  expect(shown.get(1)).toEqual({
    from: 'Small',
    title: 'Ada',
    text: '&lt;b&gt;Tea&lt;/b&gt; &amp; cake',
    hints: { 'image-data': [1, 1, 4, true, 8, 4, Buffer.from(rgba)] },
  })
  // "now" has the name of the first and takes over number 1, which ends the first as closed. The
  // other two have an empty name, which replaces nothing, so they get 2 and 3.
  const [second, other] = [show('now', 'ada'), show('here'), show('there')]
  expect(await first).toBe('closed')
  await soon(() => expect([...shown.values()].map(({ text }) => text)).toEqual(['now', 'here', 'there']))

  tell('ActionInvoked', 'us', 1, 'default')
  expect(await second).toBe('clicked')
  // The click alone removes nothing here: the entry goes because the module answers it with
  // `CloseNotification`.
  await soon(() => expect(shown.has(1)).toBe(false))
  tell('NotificationClosed', 'uu', 2, 1)
  expect(await other).toBe('closed')
})

test.runIf(process.platform === 'linux')('each notification looks for a desktop anew', async () => {
  vi.stubEnv('WAYLAND_DISPLAY', '')
  // Has to come before the first notification, since abilities are asked for once per connection.
  // Without "body-markup" the text arrives unescaped.
  abilities = ['body']
  const first = show('<b>')
  await soon(() => expect(shown.get(1)?.text).toBe('<b>'))
  // The bus still runs but nobody owns the name, so the call fails while the first notification
  // stays open. Only the end of the bus closes that one.
  await desktop.releaseName(NAME)
  expect(await show('Nobody there')).toBe('impossible')
  await new Promise<void>((resolve) => bus.close(resolve))
  expect(await first).toBe('closed')
  expect(await show('No bus')).toBe('impossible')
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', '')
  expect(await show('No address')).toBe('impossible')
  // Those of Chromium would take the keyboard.
  vi.stubEnv('WAYLAND_DISPLAY', 'wayland-0')
  vi.stubEnv('DISPLAY', '')
  expect(await show('On Wayland')).toBe('closed')
})
