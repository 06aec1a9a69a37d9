import { isBot } from './head-count.ts'
import { crowdOf } from './people.ts'
import type { Client, World } from './world.ts'

// What the voice thread has to know. Whoever changes something of it tells it at once.

/** Whatever changes about somebody, or about their channel, can change who hears whom. */
export function followClient({ voice }: World, client: Client): void {
  const { id, channel, properties, link } = client
  voice.changed(id, {
    channelId: channel.id,
    isPerson: !isBot(client),
    talkPower: properties.client_is_talker === '1' ? Infinity : Number(properties.client_talk_power),
    neededTalkPower: Number(channel.properties.channel_needed_talk_power),
    isDeaf: !link || properties.client_output_muted === '1',
    crowd: crowdOf(client),
  })
}

export function followServer({ voice, properties }: World): void {
  voice.setCrowd(Number(properties.virtualserver_min_clients_in_channel_before_forced_silence))
}
