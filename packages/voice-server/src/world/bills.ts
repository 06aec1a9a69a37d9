import { setTimeout as delay } from 'node:timers/promises'
import { commandName } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { bills } from './notify.ts'
import { crowdOf, isStranger, spenderOf } from './people.ts'
import { may } from './permissions.ts'
import type { Client, World } from './world.ts'

// Whoever asks for something pays for all that others get to read because of it: its length times its readers.

/** Only the server reads these, however long they are. */
const FOR_SERVER = new Set(['setconnectioninfo', 'rtcsessiondescribe'])
/** A longer line needs no more room, or there would never be enough. */
const MOST_NEEDED = 8500
/** Clients take a later answer for none. */
const LONGEST_WAIT_MS = 3000

/** Does what a line asks for, and has its sender pay. */
export async function charge(
  world: World,
  client: Client,
  line: string,
  work: () => void | Promise<void>,
): Promise<void> {
  const allowances = allowancesFor(world, client, line)
  if (!allowances) throw new Refusal('flooding')
  const bill = { payerId: client.id, bytes: 0 }
  try {
    await bills.run(bill, work)
  } finally {
    // Who has asked may have gone meanwhile, and been the last.
    const bytes = bill.bytes / Math.max(1, world.clients.size)
    for (const { copies, price } of allowances) copies.owe(price * bytes)
  }
}

/** Whoever pastes a long text waits a moment between its lines, and is not refused. */
export async function untilThereIsRoom(world: World, client: Client, line: string): Promise<void> {
  const until = performance.now() + LONGEST_WAIT_MS
  while (!allowancesFor(world, client, line) && performance.now() < until) await delay(20)
}

/**
 * What pays for a line, if there is enough. Everybody may get to read all of it, so a long one waits, and short ones go
 * first.
 */
function allowancesFor(world: World, client: Client, line: string) {
  const needed = FOR_SERVER.has(commandName(line)) ? 0 : Math.min(line.length, MOST_NEEDED)
  const allowance = (name: string, price: number) => ({ copies: world.copies(name), price })
  const isEnough = ({ copies, price }: ReturnType<typeof allowance>) => copies.left() >= price * needed
  // All strangers have one together, however many addresses they come from. One address leaves half to the others.
  const usual = isStranger(client.person)
    ? [allowance('strangers', 1), allowance(spenderOf(client), 2)]
    : [allowance(client.person.uid, 1)]
  if (usual.every(isEnough) || may(world, client, 'b_client_ignore_antiflood')) return usual
  // A short one about rights can show everybody hundreds of rooms.
  if (commandName(line).endsWith('perm')) return undefined
  // However much strangers write, or put into the rooms that a member shows, each house goes on with a short line every
  // moment. What it has written before takes nothing from that.
  const ofHouse = allowance(`short lines ${crowdOf(client)}`, 20)
  return isEnough(ofHouse) ? [...usual, ofHouse] : undefined
}
