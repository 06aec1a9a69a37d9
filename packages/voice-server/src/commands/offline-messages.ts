import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { OfflineMessage } from '../records/offline-message.ts'
import { logEvent } from '../world/log.ts'
import { leaveMessage } from '../world/offline-messages.ts'
import { mustHave } from '../world/permissions.ts'
import { filledText } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'

export const offlineMessages: Commands = {
  messageadd: (ask) => {
    const { world, client, row } = ask
    mustHave(world, client, 'b_client_offline_textmessage_send')
    const recipient = world.people.get(row.cluid ?? '')
    if (!recipient) throw new Refusal('noSuchPerson')
    const subject = filledText(row.subject, 'subject', 200)
    leaveMessage(world, client, recipient, { subject, text: filledText(row.message, 'message', 8192) })
    logEvent(ask, 'client', 'offline message sent', { client: recipient.nickname })
  },

  messagelist: (ask) => {
    const messages = ownMessages(ask)
    if (messages.length === 0) throw new Refusal('emptyResult')
    ask.reply(
      messages.map((message) => ({ ...headOf(message), flag_read: message.isRead })),
      'notifymessagelist',
    )
  },

  messageget: (ask) => {
    const message = ownMessage(ask)
    ask.reply({ ...headOf(message), message: message.text }, 'notifymessage')
  },

  messageupdateflag: (ask) => {
    const message = ownMessage(ask)
    const isRead = ask.row.flag === '1'
    if (isRead && !message.isRead) logEvent(ask, 'client', 'offline message read')
    ask.world.offlineMessages = ask.world.offlineMessages.map((other) =>
      other === message ? { ...message, isRead } : other,
    )
  },

  messagedel: (ask) => {
    const message = ownMessage(ask)
    ask.world.offlineMessages = ask.world.offlineMessages.filter((other) => other !== message)
  },
}

function ownMessages({ world, client }: Ask): OfflineMessage[] {
  return world.offlineMessages.filter(({ recipientUid }) => recipientUid === client.person.uid)
}

function ownMessage(ask: Ask): OfflineMessage {
  const message = ownMessages(ask).find(({ id }) => String(id) === ask.row.msgid)
  if (!message) throw new Refusal('noSuchMessage')
  return message
}

function headOf({ id, senderUid, subject, createdAt }: OfflineMessage): RowOut {
  return { msgid: id, cluid: senderUid, subject, timestamp: Math.floor(createdAt / 1000) }
}
