import { treeClientNickname, treeClientUniqueId } from '../../channel-tree/walk.ts'
import { getContact, setContactStatus } from '../../contacts/contacts.ts'
import type { ContactStatus } from '../../contacts/defaults.ts'
import { type ActionCall, type ContextAction, NotAvailable } from './action.ts'

export const contactActions: Record<string, ContextAction> = {
  'user.friend': {
    run: (call) =>
      toggle(call, 'friend', {
        label: 'Freund markieren',
        on: 'als Freund markiert',
        off: 'ist kein Freund mehr',
      }),
  },
  'user.block': {
    run: (call) =>
      toggle(call, 'blocked', {
        label: 'Client blockieren',
        on: 'blockiert',
        off: 'nicht mehr blockiert',
      }),
  },
}

function toggle(
  { node, get }: ActionCall,
  status: ContactStatus,
  text: { label: string; on: string; off: string },
) {
  const uniqueId = treeClientUniqueId(node)
  if (!uniqueId) throw new NotAvailable(text.label)
  const nickname = treeClientNickname(node)
  const before = getContact(uniqueId)
  const isSet = before?.status === status
  const { ignore } = setContactStatus(uniqueId, isSet ? 'acquaintance' : status, nickname)
  if (ignore.mute !== (before?.ignore.mute ?? false)) get().applyContactLocalMute(uniqueId, ignore.mute)
  get().pushLocalEvent(`${nickname} ${isSet ? text.off : text.on}`)
}
