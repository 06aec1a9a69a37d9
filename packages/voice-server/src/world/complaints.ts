import { isLoopback } from '@brondal/serving/addresses.ts'
import { networksOf } from '@brondal/serving/networks.ts'
import { makeRoom } from '@brondal/shared/make-room.ts'
import type { Complaint } from '../records/complaint.ts'
import type { Person } from '../records/person.ts'
import { addBan, banText } from './bans.ts'
import { Reason } from './client-rows.ts'
import { removeClient } from './clients.ts'
import { logEvent } from './log.ts'
import { everywhere } from './no-way-up.ts'
import { isStranger } from './people.ts'
import { may } from './permissions.ts'
import { presencesOf } from './standing.ts'
import { filledText } from './values.ts'
import type { Client, World } from './world.ts'

const MOST_COMPLAINTS = 1000
const MOST_CHARACTERS = 10_000

/** Those that have not run out yet. */
export function complaintsOf(world: World): Complaint[] {
  const seconds = Number(world.properties.virtualserver_complain_remove_time)
  const oldest = seconds > 0 ? Date.now() - seconds * 1000 : 0
  return world.complaints.filter(({ createdAt }) => createdAt >= oldest)
}

/** Everybody has one complaint about somebody else, and can add to it. Enough of them ban by themselves. */
export function complain(world: World, client: Client, target: Person, message: string): void {
  const isSame = ({ targetId, fromId }: Complaint) =>
    targetId === target.databaseId && fromId === client.person.databaseId
  const complaints = complaintsOf(world)
  const said = complaints.find(isSame)?.message.split('\n') ?? []
  const complaint: Complaint = {
    targetId: target.databaseId,
    targetName: target.nickname,
    fromId: client.person.databaseId,
    fromName: client.properties.client_nickname!,
    countsAs: complainantOf(client),
    message: filledText([...new Set([...said, message])].join('\n'), 'message', MOST_CHARACTERS),
    createdAt: Date.now(),
  }
  const all = [...complaints.filter((other) => !isSame(other)), complaint]
  world.complaints = makeRoom(all, MOST_COMPLAINTS, ({ countsAs }) => countsAs)
  banIfEnough(world, target)
}

/** Here the widest network counts: whoever has all of it must not ban people alone. */
function complainantOf({ person, address }: Client): string {
  return isStranger(person) && !isLoopback(address) ? networksOf(address).at(-1)!.name : person.uid
}

function banIfEnough(world: World, target: Person): void {
  const { virtualserver_complain_autoban_count, virtualserver_complain_autoban_time } = world.properties
  const enough = Number(virtualserver_complain_autoban_count)
  const about = world.complaints.filter(({ targetId }) => targetId === target.databaseId)
  // Strangers have as many addresses as they like. Whom the server has given a group, only others like them throw out.
  const counted = about.filter(
    ({ countsAs }) => isStranger(target) || !isStranger(world.people.get(countsAs)),
  )
  const complainants = new Set(counted.map(({ countsAs }) => countsAs)).size
  if (enough <= 0 || complainants < enough) return
  if (may(world, everywhere(world, { person: target }), 'b_client_ignore_bans')) return
  const ban = addBan(world, {
    uid: target.uid,
    reason: 'too many complaints',
    invokerName: 'Server',
    invokerUid: '',
    seconds: Number(virtualserver_complain_autoban_time),
  })
  world.complaints = world.complaints.filter((complaint) => !about.includes(complaint))
  logEvent({ world, client: null }, 'client', 'ban added', { for: target.nickname, reason: ban.reason })
  for (const present of presencesOf(world, target)) {
    removeClient(world, present, { reason: Reason.ban, message: banText(ban) })
  }
}
