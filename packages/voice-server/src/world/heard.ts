import { setTimeout as delay } from 'node:timers/promises'
import { isBot } from './head-count.ts'
import { crowdOf } from './people.ts'
import type { Client, World } from './world.ts'

// What the voice thread has to know. Whoever changes something of it tells it at once.

const LOOK_EVERY_MS = 20
const CLOSES_MICROPHONE_WITHIN_MS = 200

/** Whom others have put somewhere, and when, until they can know. */
const unaware = new WeakMap<Client, number>()

/** Whatever changes about somebody, or about their channel, can change who hears whom. */
export function followClient({ voice }: World, client: Client): void {
  const { id, channel, properties, link } = client
  const talkPower = properties.client_is_talker === '1' ? Infinity : Number(properties.client_talk_power)
  voice.changed(id, {
    channelId: channel.id,
    isPerson: !isBot(client),
    talkPower: unaware.has(client) ? -Infinity : talkPower,
    neededTalkPower: Number(channel.properties.channel_needed_talk_power),
    isDeaf: !link || properties.client_output_muted === '1',
    crowd: crowdOf(client),
  })
}

/**
 * Whoever is put somewhere by others is heard there once their program has read of it. After an outage, datagrams get
 * through long before the stream does.
 */
export async function waitUntilAware(world: World, client: Client): Promise<void> {
  const { link } = client
  if (!link) return
  const putAt = performance.now()
  unaware.set(client, putAt)
  link.ask()
  const isStillThere = () => unaware.get(client) === putAt && world.clients.has(client.id)
  while (link.readUntil < putAt && isStillThere()) await delay(LOOK_EVERY_MS)
  // Those who have long been away are silent from then on. Nobody else waits for that.
  await delay(Math.min(performance.now() - putAt, CLOSES_MICROPHONE_WITHIN_MS))
  if (!isStillThere()) return
  unaware.delete(client)
  followClient(world, client)
}

export function followServer({ voice, properties }: World): void {
  voice.setCrowd(Number(properties.virtualserver_min_clients_in_channel_before_forced_silence))
}
