import { Refusal } from './errors.ts'
import { addBan, bannableAddress, banText } from './world/bans.ts'
import { Reason } from './world/client-rows.ts'
import { removeClient } from './world/clients.ts'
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
  setconnectioninfo: 0,
}
const POINTS_OF_OTHERS = 3
const BAN_SECONDS = 600

/** Counts what a client asks for. Returns a check that refuses a flood, and in the end bans its sender. */
export function createFloodGuard(world: World, client: Client): (command: string) => void {
  let points = 0
  let countedAt = performance.now()

  return (command) => {
    const now = performance.now()
    const { properties } = world
    const reduced = ((now - countedAt) / 1000) * Number(properties.virtualserver_antiflood_points_tick_reduce)
    countedAt = now
    points = Math.max(0, points - reduced) + (POINTS[command] ?? POINTS_OF_OTHERS)
    if (points <= Number(properties.virtualserver_antiflood_points_needed_command_block)) return
    if (may(world, client, 'b_client_ignore_antiflood')) return
    if (points > Number(properties.virtualserver_antiflood_points_needed_ip_block)) banForFlood(world, client)
    throw new Refusal('flooding')
  }
}

function banForFlood(world: World, client: Client): void {
  const ban = { reason: 'flooding too much', invokerName: '', seconds: BAN_SECONDS }
  const address = bannableAddress(client.address)
  const added = addBan(world, { ...ban, uid: client.person.uid, ...(address && { address }) })
  removeClient(world, client, { reason: Reason.ban, message: banText(added) })
}
