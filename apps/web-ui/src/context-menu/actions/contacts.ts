import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { getContact, setContactStatus, touchContactsFromTree } from '../../contacts/contacts.ts'
import { type ContactStatus, isSilenced } from '../../contacts/defaults.ts'
import { t } from '../../i18n/language.ts'
import { treeClientNickname, treeClientUniqueId } from '../../store/walk-tree.ts'
import { type ActionCall, type ContextAction, NotAvailable } from './action.ts'

export const contactActions: Record<string, ContextAction> = {
  'user.friend': {
    alsoOffline: true,
    run: (call) =>
      toggle(call, 'friend', {
        label: 'contextAction.markFriend',
        on: 'contacts.friendAdded',
        off: 'contacts.friendRemoved',
      }),
  },
  'user.block': {
    alsoOffline: true,
    run: (call) =>
      toggle(call, 'blocked', {
        label: 'contextAction.block',
        on: 'contacts.blocked',
        off: 'contacts.unblocked',
      }),
  },
  'user.contacts': {
    opens: 'contactsDialogOpen',
    alsoOffline: true,
    run: ({ node }) => {
      const uniqueId = treeClientUniqueId(node)
      return uniqueId ? { uniqueId } : true
    },
  },
}

function toggle(
  { node, get, say }: ActionCall,
  status: ContactStatus,
  text: { label: TextKey; on: TextKey; off: TextKey },
) {
  const uniqueId = treeClientUniqueId(node)
  if (!uniqueId) throw new NotAvailable(t(text.label))
  const nickname = treeClientNickname(node)
  const before = getContact(uniqueId)
  const isSet = before?.status === status
  const isSilent = isSilenced(setContactStatus(uniqueId, isSet ? 'acquaintance' : status, nickname))
  if (!node.flags?.includes('offline'))
    touchContactsFromTree([{ uniqueId, nickname }], get().serverInfo?.name)
  if (isSilent !== (before !== undefined && isSilenced(before)))
    get().applyContactLocalMute(uniqueId, isSilent)
  say(t(isSet ? text.off : text.on, { nickname }))
}
