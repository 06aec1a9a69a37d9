import { bannableAddress } from '@brondal/serving/addresses.ts'
import { createBudget } from '@brondal/shared/budget.ts'
import { Refusal } from './errors.ts'
import { addBan, banText } from './world/bans.ts'
import { Reason } from './world/client-rows.ts'
import { removeClient } from './world/clients.ts'
import { spenderOf } from './world/people.ts'
import { may } from './world/permissions.ts'
import type { Client, World } from './world/world.ts'

/** What a command costs in points. What reaches other people or makes work costs more than the rest. */
const PRICES = {
  /** What people do. Too much of it is refused, and far too much ends in a ban. What is in neither list belongs here. */
  people: new Map([
    ['sendtextmessage', 5],
    ['clientpoke', 15],
    ['clientkick', 10],
    ['banclient', 10],
    ['channelcreate', 10],
    // People drop a hundred files at once.
    ['ftinitupload', 1],
    // One dialog asks for the members of every group, another for each person that a search has found.
    ['servergroupclientlist', 1],
    ['clientdbinfo', 1],
    ['clientdblist', 1],
    // Others read what these leave behind.
    ['messageadd', 5],
    ['complainadd', 10],
    // The server looks at each song.
    ['playlistsongadd', 10],
  ]),
  /**
   * What programs send by themselves: as often as others want it, or five for one click. Too much of it is refused as well,
   * but it counts apart and bans nobody. Else strangers would have people banned.
   */
  programs: new Map([
    // Somebody asks how good their line is.
    ['setconnectioninfo', 1],
    // Somebody shares a camera, stops, or moves people who share one. A page has a candidate for each of its addresses.
    ['requeststreaminfo', 3],
    ['rtcsessiondescribe', 3],
    ['rtcicecandidate', 1],
    ['rtcsessionreset', 3],
    ['broadcastvideo', 3],
    ['broadcastvideoconfigure', 3],
    ['broadcastvideojoin', 3],
    ['broadcastvideoleave', 3],
    // Somebody uses the remote control of a film, or goes on to another one.
    ['plugincmd', 5],
    // Somebody has another avatar or icon, and people look at one after the other.
    ['ftinitdownload', 1],
    // Many have left them letters.
    ['messagelist', 3],
    ['clientgetnamefromuid', 1],
    // A click on somebody asks for three of these, and people click through a long list.
    ['clientinfo', 1],
    ['getconnectioninfo', 1],
    ['channelinfo', 3],
    ['channelgetdescription', 3],
    ['conversationhistory', 3],
    ['musicbotsetsubscription', 3],
    ['musicbotplayerinfo', 3],
    ['playlistsetsubscription', 3],
    ['playlistsonglist', 3],
  ]),
}
const PRICE_OF_OTHERS = 3
/** Reading a line takes time as well. The longest still has to be within the reach of someone who waits for it. */
const CHARACTERS_PER_POINT = 1024
const MOST_POINTS_FOR_LENGTH = 100
const BAN_SECONDS = 600
/**
 * In points. Every program asks for a dozen things when it comes, and tells all the time how its line is. A school has
 * hundreds at one address, which would use up what that has for all that people do.
 */
const OWN = { most: 50, perSecond: 1 }

export type FloodGuard = ReturnType<typeof createFloodGuard>

/** Counts what a client asks for, and all strangers from one address together. */
export function createFloodGuard(world: World, client: Client) {
  const points = { people: 0, programs: 0 }
  const own = createBudget(OWN.most, OWN.perSecond)
  let countedAt = performance.now()

  /** For each line, before it is read any further. Refuses a flood and in the end bans its sender. */
  return (command: string, characters: number): void => {
    const now = performance.now()
    const reduced = ((now - countedAt) / 1000) * limitOf(world, 'tick_reduce')
    countedAt = now
    const forLength = Math.min(MOST_POINTS_FOR_LENGTH, Math.floor(characters / CHARACTERS_PER_POINT))
    const sender = PRICES.programs.has(command) ? 'programs' : 'people'
    const price = PRICES[sender].get(command) ?? PRICE_OF_OTHERS
    points.people = Math.max(0, points.people - reduced)
    points.programs = Math.max(0, points.programs - reduced)
    const sum = points[sender] + price
    // Whoever goes on although they are refused comes closer to a ban.
    if (sender === 'people') points.people = sum
    const mostAtOnce = limitOf(world, 'needed_command_block')
    if (sum + forLength <= mostAtOnce) {
      points[sender] = sum + forLength
      const share = (price + forLength) / Math.max(mostAtOnce, limitOf(world, 'tick_reduce'))
      if (own.spend(price + forLength) || world.commands(spenderOf(client)).spend(share)) return
    }
    if (may(world, client, 'b_client_ignore_antiflood')) return
    if (sender === 'people' && sum > limitOf(world, 'needed_ip_block')) banForFlood(world, client)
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
