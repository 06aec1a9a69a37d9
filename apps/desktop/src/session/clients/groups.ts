/*
 * Keeps the server groups and channel groups of the session up to date from list rows and from
 * single edits. Every change goes through store, which asks for a new tree when something drawn is
 * different. Rows also feed a running list for each target, and when no row has come for a second,
 * groups that the list did not name are removed. reset has to stop those timers when the session's
 * state is dropped.
 */
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import type { GroupEntry } from '../model.ts'

type GroupTarget = 'server' | 'channel'

/** Long lists come in pieces, one close behind the other. */
const LIST_ENDS_AFTER_MS = 1_000

/**
 * Server groups and channel groups carry their id under different keys. A command that is not in
 * this map is ignored by captureGroupName.
 */
const GROUP_LISTS = new Map<string, { target: GroupTarget; idKey: string }>([
  ['notifyservergrouplist', { target: 'server', idKey: 'sgid' }],
  ['servergrouplist', { target: 'server', idKey: 'sgid' }],
  ['notifychannelgrouplist', { target: 'channel', idKey: 'cgid' }],
  ['channelgrouplist', { target: 'channel', idKey: 'cgid' }],
])

export function createGroups({ model, broadcast, service }: SessionCore) {
  // For each target, the ids that the running list has named so far and the timer that will end
  // it.
  const listings: { [Target in GroupTarget]?: { named: Set<number>; end?: NodeJS.Timeout } } = {}
  const groupsOf = (target: GroupTarget) => (target === 'server' ? model.serverGroups : model.channelGroups)

  function store(target: GroupTarget, groupId: number, group: GroupEntry): void {
    const previous = groupsOf(target).get(groupId)
    groupsOf(target).set(groupId, group)
    const drawn = ['name', 'nameMode', 'iconId', 'sortId'] as const
    // A group that is new has no previous entry, so its fields differ and the tree is rebuilt.
    if (drawn.some((field) => previous?.[field] !== group[field])) service.requestTreeRebuild()
  }

  function change(target: GroupTarget, groupId: number, changes: Partial<GroupEntry>): void {
    const group = groupsOf(target).get(groupId)
    // An edit of an unknown group does nothing; only a list row can add one.
    if (group) store(target, groupId, { ...group, ...changes })
  }

  /** Nobody tells that a group is deleted: it is only missing in the next list. */
  function noteListed(target: GroupTarget, groupId: number): void {
    const { named, end } = listings[target] ?? { named: new Set() }
    // Each row puts off the end of the list, so the second counts from the last row and not from
    // the first.
    clearTimeout(end)
    // The same group once more begins the next list.
    const listing = { named: named.has(groupId) ? new Set([groupId]) : named.add(groupId) }
    const forget = () => {
      // The list is closed before the groups go, so the next row starts with an empty set.
      delete listings[target]
      service.forgetGroupsExcept(target, listing.named)
    }
    listings[target] = { ...listing, end: setTimeout(forget, LIST_ENDS_AFTER_MS) }
  }

  return {
    captureGroupName(command, row) {
      const list = GROUP_LISTS.get(command)
      const groupId = list ? parseInteger(row[list.idKey], 0) : 0
      // A row without a usable id or a name is no group. It neither changes the model nor counts
      // as named in the list.
      if (!list || groupId <= 0 || !row.name) return
      const group = readGroup(row, row.name)
      // Must be read before store puts the new entry in its place, or the order below would be
      // compared with itself.
      const previous = groupsOf(list.target).get(groupId)
      store(list.target, groupId, group)
      noteListed(list.target, groupId)
      if (previous && previous.sortId !== group.sortId && model.state === 'connected') {
        broadcast('permissions.groupsChanged', { target: list.target, reason: 'update', groupId })
      }
    },

    forgetGroupsExcept(target, groupIds) {
      const groups = groupsOf(target)
      // Both maps number their groups on their own, so only the target's own map is searched.
      const gone = [...groups.keys()].filter((groupId) => !groupIds.has(groupId))
      if (gone.length === 0) return
      for (const groupId of gone) groups.delete(groupId)
      service.requestTreeRebuild()
      broadcast('permissions.groupsChanged', { target, reason: 'delete' })
    },

    applyGroupNameMode(target, groupId, nameMode) {
      change(target, groupId, { nameMode: Math.min(2, Math.max(0, Math.trunc(nameMode))) })
    },
    applyGroupSortId: (target, groupId, sortId) => change(target, groupId, { sortId: Math.trunc(sortId) }),
    // Icon ids are unsigned 32-bit numbers here: -1 is stored as 4294967295.
    applyGroupIconId: (target, groupId, iconId) => change(target, groupId, { iconId: iconId >>> 0 }),

    // A timer left running would later delete groups by a list that belongs to the time before the
    // reset.
    reset() {
      for (const target of ['server', 'channel'] as const) {
        clearTimeout(listings[target]?.end)
        delete listings[target]
      }
    },
  } satisfies SessionPart
}

/**
 * A row without a type gets 1, and without an order or name mode 0.
 */
function readGroup(row: NotifyRow, name: string): GroupEntry {
  return {
    name,
    iconId: parseUnsignedIconId(row.iconid),
    sortId: parseInteger(row.sortid, 0),
    nameMode: parseInteger(row.namemode, 0),
    type: parseInteger(row.type, 1),
    savedb: row.savedb === '1',
  }
}
