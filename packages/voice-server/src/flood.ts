import { bannableAddress } from '@brondal/serving/addresses.ts'
import { Refusal } from './errors.ts'
import { addBan, banText } from './world/bans.ts'
import { Reason } from './world/client-rows.ts'
import { removeClient } from './world/clients.ts'
import { spenderOf } from './world/people.ts'
import { may } from './world/permissions.ts'
import type { Client, World } from './world/world.ts'

/** What reaches other people or makes work costs more than the rest. */
const POINTS: Record<string, number> = {
  sendtextmessage: 5,
  clientpoke: 15,
  clientkick: 10,
  banclient: 10,
  channelcreate: 10,
  plugincmd: 5,
  // People drop a hundred files at once, and everybody's avatar is asked for after a login.
  ftinitupload: 1,
  ftinitdownload: 1,
  setconnectioninfo: 1,
  // A page has one for each of its addresses.
  rtcicecandidate: 1,
  // One dialog asks for the members of every group, another for each person that a search has found.
  servergroupclientlist: 1,
  clientdbinfo: 1,
  clientdblist: 1,
  clientgetnamefromuid: 1,
  // Others read what these leave behind.
  messageadd: 5,
  complainadd: 10,
  // The server looks at each song.
  playlistsongadd: 10,
}
const POINTS_OF_OTHERS = 3
/** Reading a line takes time as well. The longest still has to be within the reach of someone who waits for it. */
const CHARACTERS_PER_POINT = 1024
const MOST_POINTS_FOR_LENGTH = 100
const BAN_SECONDS = 600

/**
 * Counts what a client asks for, and all strangers from one address together. Returns a check for each line, before it is
 * read any further, that refuses a flood and in the end bans its sender.
 */
export function createFloodGuard(
  world: World,
  client: Client,
): (command: string, characters: number) => void {
  let points = 0
  let countedAt = performance.now()

  return (command, characters) => {
    const now = performance.now()
    const reduced = ((now - countedAt) / 1000) * limitOf(world, 'tick_reduce')
    countedAt = now
    const forLength = Math.min(MOST_POINTS_FOR_LENGTH, Math.floor(characters / CHARACTERS_PER_POINT))
    const price = POINTS[command] ?? POINTS_OF_OTHERS
    points = Math.max(0, points - reduced) + price
    const mostAtOnce = limitOf(world, 'needed_command_block')
    if (points + forLength <= mostAtOnce) {
      points += forLength
      const share = (price + forLength) / Math.max(mostAtOnce, limitOf(world, 'tick_reduce'))
      if (world.commands(spenderOf(client)).spend(share)) return
    }
    if (may(world, client, 'b_client_ignore_antiflood')) return
    if (points > limitOf(world, 'needed_ip_block')) banForFlood(world, client)
    throw new Refusal('flooding')
  }
}

/** With 0, people have switched it off. */
function limitOf({ properties }: World, name: string): number {
  const points = Number(properties[`virtualserver_antiflood_points_${name}`])
  return points > 0 ? points : Number.MAX_VALUE
}

function banForFlood(world: World, client: Client): void {
  const ban = { reason: 'flooding too much', invokerName: '', invokerUid: '', seconds: BAN_SECONDS }
  const address = bannableAddress(client.address)
  const added = addBan(world, { ...ban, uid: client.person.uid, ...(address && { address }) })
  removeClient(world, client, { reason: Reason.ban, message: banText(added) })
}
