import type { Audience, Client } from './client.ts'
import type { Presence } from './messages.ts'

type Channel = {
  clients: Set<Client>
  people: number
  lastCameAt: number
  /** Until somebody comes, goes, or turns their speakers on or off. */
  listeners: ReadonlySet<Client> | undefined
}

/** Who is where, and who hears whom. */
export function createHall() {
  const channels = new Map<number, Channel>()
  const audiences = new WeakMap<Client, Audience>()
  let crowd = 0

  function channelOf(id: number): Channel {
    let channel = channels.get(id)
    if (!channel) {
      channel = { clients: new Set(), people: 0, lastCameAt: 0, listeners: undefined }
      channels.set(id, channel)
    }
    return channel
  }

  function leave(client: Client): void {
    const channel = channelOf(client.presence.channelId)
    if (!channel.clients.delete(client)) return
    if (client.presence.isPerson) channel.people -= 1
    channel.listeners = undefined
    if (channel.clients.size === 0) channels.delete(client.presence.channelId)
  }

  return {
    leave,

    /** Puts somebody where they are by now. */
    place(client: Client, presence: Presence, now: number): void {
      const isNew = !channelOf(presence.channelId).clients.has(client)
      leave(client)
      const channel = channelOf(presence.channelId)
      client.presence = presence
      channel.clients.add(client)
      if (presence.isPerson) channel.people += 1
      channel.listeners = undefined
      if (isNew) client.cameAt = channel.lastCameAt = now
    },

    setCrowd(people: number): void {
      crowd = people
    },

    mayTalk({ presence }: Client): boolean {
      const isCrowded = crowd > 0 && channelOf(presence.channelId).people >= crowd
      return presence.talkPower >= Math.max(presence.neededTalkPower, isCrowded ? 1 : 0)
    },

    /** Those in the same channel, as long as both have been there when it was said. */
    audienceOf(speaker: Client, saidAt: number): Audience {
      const channel = channelOf(speaker.presence.channelId)
      if (speaker.cameAt > saidAt) return { speaker, listeners: new Set() }
      channel.listeners ??= new Set([...channel.clients].filter(({ presence }) => !presence.isDeaf))
      if (channel.lastCameAt > saidAt) {
        return {
          speaker,
          listeners: new Set([...channel.listeners].filter(({ cameAt }) => cameAt <= saidAt)),
        }
      }
      let audience = audiences.get(speaker)
      if (audience?.listeners !== channel.listeners) {
        audience = { speaker, listeners: channel.listeners }
        audiences.set(speaker, audience)
      }
      return audience
    },
  }
}
