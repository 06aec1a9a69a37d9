import { bounded, type NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import { keptForConnection } from '../kept.ts'
import type { GroupEntry, SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'

type GroupTarget = 'server' | 'channel'

/** Long lists come in pieces, one close behind the other. */
const LIST_ENDS_AFTER_MS = 1_000

type Listings = { [Target in GroupTarget]?: { named: Set<number>; end: NodeJS.Timeout } }

const listingsOf = keptForConnection((_, signal) => {
  const listings: Listings = {}
  signal.addEventListener('abort', () => {
    for (const listing of Object.values(listings)) clearTimeout(listing.end)
  })
  return listings
})

/** Takes a group over from a list of the server's. */
export const captureGroup = (target: GroupTarget) => (session: Session, row: NotifyRow) => {
  const { model, broadcast } = session
  const groupId = parseInteger(target === 'server' ? row.sgid : row.cgid, 0)
  if (groupId <= 0 || !row.name) return
  const group = readGroup(row, row.name)
  const previous = groupsOf(model, target).get(groupId)
  store(session, target, groupId, group)
  noteListed(session, target, groupId)
  if (previous && previous.sortId !== group.sortId && model.state === 'connected') {
    broadcast('permissions.groupsChanged', { target, reason: 'update', groupId })
  }
}

/** Nobody tells that a group is deleted: it is only missing in the next list. */
function noteListed(session: Session, target: GroupTarget, groupId: number): void {
  const listings = listingsOf(session)
  const last = listings[target]
  clearTimeout(last?.end)
  // The same group once more begins the next list.
  const named = !last || last.named.has(groupId) ? new Set([groupId]) : last.named.add(groupId)
  const end = setTimeout(() => {
    delete listings[target]
    forgetGroupsExcept(session, target, named)
  }, LIST_ENDS_AFTER_MS)
  listings[target] = { named, end }
}

/** The server has no others of this kind. */
export function forgetGroupsExcept(
  session: Session,
  target: GroupTarget,
  groupIds: ReadonlySet<number>,
): void {
  const groups = groupsOf(session.model, target)
  const gone = [...groups.keys()].filter((groupId) => !groupIds.has(groupId))
  if (gone.length === 0) return
  for (const groupId of gone) groups.delete(groupId)
  requestTreeRebuild(session)
  session.broadcast('permissions.groupsChanged', { target, reason: 'delete' })
}

export function applyGroupNameMode(
  session: Session,
  target: GroupTarget,
  groupId: number,
  nameMode: number,
): void {
  change(session, target, groupId, { nameMode: Math.min(2, Math.max(0, Math.trunc(nameMode))) })
}

export function applyGroupSortId(
  session: Session,
  target: GroupTarget,
  groupId: number,
  sortId: number,
): void {
  change(session, target, groupId, { sortId: Math.trunc(sortId) })
}

export function applyGroupIconId(
  session: Session,
  target: GroupTarget,
  groupId: number,
  iconId: number,
): void {
  change(session, target, groupId, { iconId: iconId >>> 0 })
}

function change(session: Session, target: GroupTarget, groupId: number, changes: Partial<GroupEntry>): void {
  const group = groupsOf(session.model, target).get(groupId)
  if (group) store(session, target, groupId, { ...group, ...changes })
}

const DRAWN = ['name', 'nameMode', 'iconId', 'sortId'] as const

function store(session: Session, target: GroupTarget, groupId: number, group: GroupEntry): void {
  const groups = groupsOf(session.model, target)
  const previous = groups.get(groupId)
  groups.set(groupId, group)
  if (DRAWN.some((field) => previous?.[field] !== group[field])) requestTreeRebuild(session)
}

function groupsOf({ serverGroups, channelGroups }: SessionModel, target: GroupTarget) {
  return target === 'server' ? serverGroups : channelGroups
}

function readGroup(row: NotifyRow, name: string): GroupEntry {
  return {
    name: bounded('group_name', name),
    iconId: parseUnsignedIconId(row.iconid),
    sortId: parseInteger(row.sortid, 0),
    nameMode: parseInteger(row.namemode, 0),
    type: parseInteger(row.type, 1),
    savedb: row.savedb === '1',
  }
}
