import { Refusal } from '../errors.ts'
import { keepMessage, sayInChannel } from '../world/conversations.ts'
import { mustHaveAccess } from '../world/joining.ts'
import { mustBeAbleToWrite } from '../world/markup.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { mustHave, mustReachClient } from '../world/permissions.ts'
import { keepUntilHeard, mustKeepUp } from '../world/unheard.ts'
import { channelNamed, clientNamed, shortText, wholeNumber } from '../world/values.ts'
import type { Channel, Client, World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

const Target = { client: '1', channel: '2', server: '3' }
const MOST_CHARACTERS = 8192

export const chat: Commands = {
  sendtextmessage: (ask) => {
    const { world, client, row } = ask
    const msg = shortText(row.msg, MOST_CHARACTERS)
    mustBeAbleToWrite(world, client, msg)
    mustHideOwnersKey(world, msg)
    const message = { targetmode: row.targetmode ?? '', msg, ...invokedBy(client) }

    if (row.targetmode === Target.client) {
      const partner = clientNamed(world, { clid: row.target ?? '' })
      if (partner !== client) mustReachClient(world, client, partner, 'i_client_private_textmessage_power')
      mustKeepUp(client, partner)
      const line = { ...message, target: partner.id, timestamp: Date.now() }
      tell(new Set([client, partner]), 'notifytextmessage', line)
      const again = (back: Client) => tell([back], 'notifytextmessage', { ...line, target: back.id })
      if (partner !== client) keepUntilHeard(partner, { sender: client, again, text: msg })
    } else if (row.targetmode === Target.channel) {
      const channel = conversation(ask, row.target === '0' ? String(client.channel.id) : row.target)
      mustHave(world, client, 'b_client_channel_textmessage_send', channel)
      sayInChannel(world, channel, client, msg)
    } else if (row.targetmode === Target.server) {
      mustHave(world, client, 'b_client_server_textmessage_send')
      const timestamp = keepMessage(world, world.root, client, msg)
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
    if (gone.length === 0) throw new Refusal('noSuchMessage')
    const areOwn = gone.every(({ senderUid }) => senderUid === client.person.uid)
    if (!areOwn) mustHave(world, client, 'b_channel_conversation_message_delete', channel)
    channel.messages = channel.messages.filter((message) => !gone.includes(message))
    // Whoever has read them may be anywhere by now.
    const rows = gone.map(({ timestamp }) => ({ cid: channel.id, timestamp }))
    tell(world.clients.values(), 'notifyconversationmessagedeleted', rows)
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

/**
 * Whoever has started the server pastes its key where they write, often with the whole line. Keys that people make are for
 * others.
 */
function mustHideOwnersKey({ privilegeKeys }: World, text: string): void {
  for (const [token, { makerUid }] of privilegeKeys)
    if (!makerUid && text.includes(token.replace('=', ''))) throw new Refusal('keyOfOwner')
}

/** The channel whose messages are meant; 0 is the server's own conversation. */
function conversation(ask: Ask, id = '0', password = ''): Channel {
  const channel = id === '0' ? ask.world.root : channelNamed(ask, id)
  mustHaveAccess(ask.world, ask.client, channel, password)
  return channel
}

function tellPartner({ world, client, row }: Ask, name: string): void {
  const { properties, person, id } = client
  tell([clientNamed(world, row)], name, { clid: id, cluid: person.uid, clname: properties.client_nickname! })
}
