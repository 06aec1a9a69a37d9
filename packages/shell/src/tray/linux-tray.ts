import type { Message, MessageBus } from 'dbus-native'
import { toBusMarkup } from '../system/bus-text.ts'
import { connectToSessionBus } from '../system/session-bus.ts'
import type { OpenTray, TrayImage, TrayLook } from './contract.ts'
import { exportTrayMenu } from './linux-menu.ts'

const PATH = '/StatusNotifierItem'
const MENU_PATH = '/StatusNotifierMenu'
const ITEM = 'org.kde.StatusNotifierItem'
/** Panels hear of the icons from it, and often bring it along. */
const WATCHER = 'org.kde.StatusNotifierWatcher'
const WATCHER_PATH = '/StatusNotifierWatcher'

/** The first is told at once. Nobody follows more, and panels read the whole picture for each. */
const CHANGES_EVERY_MS = 200

/** Speaks StatusNotifierItem, which all larger desktops know. */
export const openLinuxTray: OpenTray = async (name, first, events) => {
  const bus = await connectToSessionBus()
  const menu = exportTrayMenu(bus, MENU_PATH, first.entries)
  let look = first
  /** What the panel knows. */
  let told = first
  let pixmaps = toPixmaps(first.images)
  let waiting: NodeJS.Timeout | undefined
  let isSeen = false

  exportItem(bus, {
    Category: 'Communications',
    Id: name,
    Title: name,
    Status: 'Active',
    IconName: '',
    Menu: MENU_PATH,
    ItemIsMenu: false,
    get IconPixmap() {
      return pixmaps
    },
    get ToolTip() {
      const [title = '', ...lines] = look.tooltip.split('\n')
      // Servers choose their names.
      return ['', [], title, toBusMarkup(lines.join('\n'))]
    },
    Activate: () => void events.clicked(),
    SecondaryActivate() {},
    ContextMenu() {},
    Scroll() {},
  })

  function tellChanges() {
    const before = told
    told = look
    waiting = undefined
    const isNewPicture = look.images !== before.images
    const isNewTooltip = look.tooltip !== before.tooltip
    if (!isNewPicture && !isNewTooltip) return
    pixmaps = toPixmaps(look.images)
    if (isNewPicture) bus.sendSignal(PATH, ITEM, 'NewIcon')
    if (isNewTooltip) bus.sendSignal(PATH, ITEM, 'NewToolTip')
    waiting = setTimeout(tellChanges, CHANGES_EVERY_MS).unref()
  }

  function setSeen(now: boolean) {
    if (now === isSeen) return
    isSeen = now
    events.seen(now)
  }

  /** Whenever there may be a panel that does not know us yet. */
  async function register() {
    const watcher = { destination: WATCHER, path: WATCHER_PATH }
    const asked = { interface: WATCHER, member: 'RegisterStatusNotifierItem' }
    try {
      await bus.invoke({ ...watcher, ...asked, signature: 's', body: [bus.name] })
      setSeen(await hasPanel())
    } catch {
      // There is none yet, or it went at that moment.
      setSeen(false)
    }
  }

  function hasPanel(): Promise<boolean> {
    return bus.invoke<boolean>({
      destination: WATCHER,
      path: WATCHER_PATH,
      interface: 'org.freedesktop.DBus.Properties',
      member: 'Get',
      signature: 'ss',
      body: [WATCHER, 'IsStatusNotifierHostRegistered'],
    }) as Promise<boolean>
  }

  function hear({ interface: from, member, body = [] }: Message) {
    if (from === 'org.freedesktop.DBus' && member === 'NameOwnerChanged' && body[0] === WATCHER) register()
    if (from === WATCHER && member === 'StatusNotifierHostRegistered') register()
    if (from === WATCHER && member === 'StatusNotifierHostUnregistered') register()
  }

  bus.connection.on('message', hear)
  bus.connection.on('close', () => setSeen(false))
  try {
    await bus.addMatch(
      `type='signal',interface='org.freedesktop.DBus',member='NameOwnerChanged',arg0='${WATCHER}'`,
    )
    await bus.addMatch(`type='signal',interface='${WATCHER}'`)
  } catch (error) {
    bus.close()
    throw error
  }
  await register()

  return {
    show(next) {
      look = next
      menu.show(next.entries)
      if (!waiting) tellChanges()
    },
    close() {
      clearTimeout(waiting)
      bus.close()
    },
  }
}

type Item = Record<keyof typeof PROPERTIES | keyof typeof METHODS, unknown>

const PROPERTIES = {
  Category: 's',
  Id: 's',
  Title: 's',
  Status: 's',
  IconName: 's',
  IconPixmap: 'a(iiay)',
  ToolTip: '(sa(iiay)ss)',
  Menu: 'o',
  ItemIsMenu: 'b',
}
const METHODS = {
  Activate: ['ii', '', ['x', 'y'], []],
  SecondaryActivate: ['ii', '', ['x', 'y'], []],
  ContextMenu: ['ii', '', ['x', 'y'], []],
  Scroll: ['is', '', ['delta', 'orientation'], []],
} satisfies Record<string, [string, string, string[], string[]]>

function exportItem(bus: MessageBus, item: Item): void {
  const properties = Object.fromEntries(
    Object.entries(PROPERTIES).map(([name, type]) => [name, { type, access: 'read' as const }]),
  )
  const signals = { NewIcon: [''], NewToolTip: [''] }
  bus.exportInterface(item, PATH, { name: ITEM, properties, methods: METHODS, signals })
}

const known = new WeakMap<TrayLook['images'], Pixmap[]>()

/** The same few pictures come again and again. */
function toPixmaps(images: TrayLook['images']): Pixmap[] {
  const pixmaps = known.get(images) ?? images.map(toPixmap)
  known.set(images, pixmaps)
  return pixmaps
}

type Pixmap = [width: number, height: number, argb: Buffer]

/** Panels want the alpha first. */
function toPixmap({ size, rgba }: TrayImage): Pixmap {
  const argb = Buffer.alloc(rgba.length)
  for (let at = 0; at < rgba.length; at += 4) {
    argb[at] = rgba[at + 3]!
    argb.set(rgba.subarray(at, at + 3), at + 1)
  }
  return [size, size, argb]
}
