import { AsyncLocalStorage } from 'node:async_hooks'
import { setTimeout as delay } from 'node:timers/promises'
import { commandName } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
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

/**
 * What others get to read because of a command, in bytes. It follows the command through all that it waits for. What goes
 * on after the answer is on nobody's bill, and needs a limit of its own.
 */
export const bills = new AsyncLocalStorage<{ client: Client; bytes: number }>()

/** Does what a line asks for, and has its sender pay. */
export async function charge(
  world: World,
  client: Client,
  line: string,
  work: () => void | Promise<void>,
): Promise<void> {
  if (!hasRoom(world, client, line)) throw new Refusal('flooding')
  const bill = { client, bytes: 0 }
  try {
    await bills.run(bill, work)
  } finally {
    // Who has asked may have gone meanwhile, and been the last.
    const bytes = bill.bytes / Math.max(1, world.clients.size)
    for (const { copies, price } of waysToPay(world, client).flat()) copies.owe(price * bytes)
  }
}

/** Whoever pastes a long text waits a moment between its lines, and is not refused. */
export async function untilThereIsRoom(world: World, client: Client, line: string): Promise<void> {
  const until = performance.now() + LONGEST_WAIT_MS
  while (!hasRoom(world, client, line) && performance.now() < until) await delay(20)
}

/** Everybody may get to read the whole line. A long one waits until there is enough for that, and short ones go first. */
function hasRoom(world: World, client: Client, line: string): boolean {
  const needed = FOR_SERVER.has(commandName(line)) ? 0 : Math.min(line.length, MOST_NEEDED)
  const isEnough = waysToPay(world, client).some((allowances) =>
    allowances.every(({ copies, price }) => copies.left() >= price * needed),
  )
  return isEnough || may(world, client, 'b_client_ignore_antiflood')
}

/** Each is enough by itself, and all of them pay. */
function waysToPay(world: World, client: Client) {
  const allowance = (name: string, price: number) => ({ copies: world.copies(name), price })
  if (!isStranger(client.person)) return [[allowance(client.person.uid, 1)]]
  return [
    // All strangers have one together, however many addresses they come from. One address leaves half to the others.
    [allowance('strangers', 1), allowance(spenderOf(client), 2)],
    // However much other strangers write, those of one house go on with a short line every moment.
    [allowance(`short lines ${crowdOf(client)}`, 20)],
  ]
}
