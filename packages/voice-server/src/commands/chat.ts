import { Refusal } from '../errors.ts'
import { invokedBy, tell } from '../notify.ts'
import { mustHaveAccess } from '../world/joining.ts'
import { mustHave, mustReachClient } from '../world/permissions.ts'
import { channelNamed, clientNamed, shortText, wholeNumber } from '../world/values.ts'
import type { Channel, Client } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

const Target = { client: '1', channel: '2', server: '3' }
const MOST_CHARACTERS = 8192
const MOST_MESSAGES_KEPT = 100
/** Every conversation is written down twice a minute, so what one person can fill it with has to stay small. */
const MOST_CHARACTERS_KEPT = 100_000

export const chat: Commands = {
  sendtextmessage: (ask) => {
    const { world, client, row } = ask
    const msg = shortText(row.msg, MOST_CHARACTERS)
    const message = { targetmode: row.targetmode ?? '', msg, ...invokedBy(client) }

    if (row.targetmode === Target.client) {
      const partner = clientNamed(world, { clid: row.target ?? '' })
      if (partner !== client) mustReachClient(world, client, partner, 'i_client_private_textmessage_power')
      tell(new Set([client, partner]), 'notifytextmessage', {
        ...message,
        target: partner.id,
        timestamp: Date.now(),
      })
    } else if (row.targetmode === Target.channel) {
      const channel = conversation(ask, row.target === '0' ? String(client.channel.id) : row.target)
      mustHave(world, client, 'b_client_channel_textmessage_send', channel)
      const timestamp = keep(channel, client, msg)
      const listeners = new Set([client, ...channel.clients])
      tell(listeners, 'notifytextmessage', { ...message, target: channel.id, cid: channel.id, timestamp })
    } else if (row.targetmode === Target.server) {
      mustHave(world, client, 'b_client_server_textmessage_send')
      const timestamp = keep(world.root, client, msg)
      tell(world.clients.values(), 'notifytextmessage', { ...message, target: 0, timestamp })
    } else throw new Refusal('invalidParameter', { extra: 'targetmode' })
  },

  conversationhistory: (ask) => {
    const count = wholeNumber(ask.row.message_count ?? '100', 1)
    const messages = conversation(ask, ask.row.cid).messages.slice(-count)
    if (messages.length === 0) throw new Refusal('emptyResult')
    const rows = messages.map(({ timestamp, senderName, senderUid, text }) => ({
      timestamp,
      sender_name: senderName,
      sender_unique_id: senderUid,
      msg: text,
    }))
    ask.reply(rows, 'notifyconversationhistory')
  },

  conversationmessagedelete: (ask) => {
    const { world, client, row } = ask
    const channel = conversation(ask, row.cid, row.cpw)
    const begin = wholeNumber(row.timestamp_begin ?? '0')
    const end = wholeNumber(row.timestamp_end)
    const gone = channel.messages
      .filter(({ timestamp }) => timestamp >= begin && timestamp <= end)
      .slice(-wholeNumber(row.limit ?? '1', 1))
    if (gone.length === 0) throw new Refusal('emptyResult')
    const areOwn = gone.every(({ senderUid }) => senderUid === client.person.uid)
    if (!areOwn) mustHave(world, client, 'b_channel_conversation_message_delete', channel)
    channel.messages = channel.messages.filter((message) => !gone.includes(message))
  },

  clientchatcomposing: (ask) => tellPartner(ask, 'notifyclientchatcomposing'),
  clientchatclosed: (ask) => tellPartner(ask, 'notifyclientchatclosed'),

  plugincmd: ({ world, client, row }) => {
    if (row.targetmode !== '1') throw new Refusal('invalidParameter', { extra: 'targetmode' })
    const [name, data] = [shortText(row.name, 255), shortText(row.data, MOST_CHARACTERS)]
    const others = [...world.clients.values()].filter((other) => other !== client)
    tell(others, 'notifyplugincmd', { name, data, ...invokedBy(client) })
  },
}

/** The channel whose messages are meant; 0 is the server's own conversation. */
function conversation(ask: Ask, id = '0', password = ''): Channel {
  const channel = id === '0' ? ask.world.root : channelNamed(ask, id)
  mustHaveAccess(ask.world, ask.client, channel, password)
  return channel
}

/** Returns the message's time, by which it can be deleted: no two in a conversation have the same. */
function keep(channel: Channel, { person, properties }: Client, text: string): number {
  const timestamp = Math.max(Date.now(), (channel.messages.at(-1)?.timestamp ?? 0) + 1)
  const message = { timestamp, senderName: properties.client_nickname!, senderUid: person.uid, text }
  const messages = [...channel.messages, message].slice(-MOST_MESSAGES_KEPT)
  let characters = messages.reduce((sum, kept) => sum + kept.text.length, 0)
  while (characters > MOST_CHARACTERS_KEPT) characters -= messages.shift()!.text.length
  channel.messages = messages
  return timestamp
}

function tellPartner({ world, client, row }: Ask, name: string): void {
  const { properties, person, id } = client
  tell([clientNamed(world, row)], name, { clid: id, cluid: person.uid, clname: properties.client_nickname! })
}
