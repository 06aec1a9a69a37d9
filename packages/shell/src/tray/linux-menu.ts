import type { MessageBus } from 'dbus-native'
import type { TrayEntry } from './contract.ts'

const MENU = 'com.canonical.dbusmenu'
const ROOT = 0

type Properties = [name: string, value: [type: string, value: unknown]][]
type Layout = [id: number, properties: Properties, children: unknown[]]
type ChosenEvent = [id: number, event: string]

/** Serves a menu that the panel draws. Entries keep their ids, which are their places, counted from 1. */
export function exportTrayMenu(bus: MessageBus, path: string, first: readonly TrayEntry[]) {
  let entries = first
  let revision = 1

  const propertiesOf = (id: number): Properties => {
    const entry = entries[id - 1]
    if (!entry) return id === ROOT ? [['children-display', ['s', 'submenu']]] : []
    if (entry === 'separator') return [['type', ['s', 'separator']]]
    const { label, isEnabled } = entry
    return [
      // A single one would underline the letter behind it.
      ['label', ['s', label.replaceAll('_', '__')]],
      ['enabled', ['b', isEnabled]],
    ]
  }
  const layoutOf = (id: number, depth: number): Layout => {
    const children = id === ROOT && depth !== 0 ? entries.map((_, at) => layoutOf(at + 1, 0)) : []
    return [id, propertiesOf(id), children.map((child) => ['(ia{sv}av)', child])]
  }

  function happen([id, event]: ChosenEvent) {
    const entry = entries[id - 1]
    if (event === 'clicked' && entry && entry !== 'separator' && entry.isEnabled) entry.choose()
  }

  const menu = {
    Version: 3,
    Status: 'normal',
    TextDirection: 'ltr',
    IconThemePath: [],
    GetLayout: (parent: number, depth: number) => [revision, layoutOf(parent, depth)],
    GetGroupProperties(ids: number[]) {
      const wanted = ids.length > 0 ? ids : [ROOT, ...entries.map((_, at) => at + 1)]
      return wanted.map((id) => [id, propertiesOf(id)])
    },
    GetProperty: (id: number, name: string) =>
      propertiesOf(id).find(([its]) => its === name)?.[1] ?? ['s', ''],
    // Some panels tell by the one what was chosen, others only by the other.
    Event: (id: number, event: string) => happen([id, event]),
    EventGroup(events: ChosenEvent[]) {
      events.forEach(happen)
      return []
    },
    AboutToShow: () => false,
    AboutToShowGroup: () => [[], []],
  }
  bus.exportInterface(menu, path, DESCRIPTION)

  return {
    show(next: readonly TrayEntry[]) {
      const isSame =
        next.length === entries.length && next.every((entry, at) => looksLike(entry, entries[at]!))
      entries = next
      if (isSame) return
      revision += 1
      bus.sendSignal(path, MENU, 'LayoutUpdated', 'ui', [revision, ROOT])
    },
  }
}

function looksLike(entry: TrayEntry, other: TrayEntry): boolean {
  if (entry === 'separator' || other === 'separator') return entry === other
  return entry.label === other.label && entry.isEnabled === other.isEnabled
}

const DESCRIPTION: Parameters<MessageBus['exportInterface']>[2] = {
  name: MENU,
  properties: {
    Version: { type: 'u', access: 'read' },
    Status: { type: 's', access: 'read' },
    TextDirection: { type: 's', access: 'read' },
    IconThemePath: { type: 'as', access: 'read' },
  },
  methods: {
    GetLayout: [
      'iias',
      'u(ia{sv}av)',
      ['parentId', 'recursionDepth', 'propertyNames'],
      ['revision', 'layout'],
    ],
    GetGroupProperties: ['aias', 'a(ia{sv})', ['ids', 'propertyNames'], ['properties']],
    GetProperty: ['is', 'v', ['id', 'name'], ['value']],
    Event: ['isvu', '', ['id', 'eventId', 'data', 'timestamp'], []],
    EventGroup: ['a(isvu)', 'ai', ['events'], ['idErrors']],
    AboutToShow: ['i', 'b', ['id'], ['needUpdate']],
    AboutToShowGroup: ['ai', 'aiai', ['ids'], ['updatesNeeded', 'idErrors']],
  },
  signals: {
    LayoutUpdated: ['ui', 'revision', 'parent'],
  },
}
