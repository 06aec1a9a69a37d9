import { contactsByUniqueId, getContact, subscribeContactsChanged } from '../../contacts/contacts.ts'
import { keysOf } from './state.ts'
import { stop } from './watch.ts'

/** Whether somebody's pictures may open by themselves. Until the tree knows who it is, they wait. */
export const isWelcome = (uniqueId: string): boolean =>
  uniqueId !== '' && getContact(uniqueId)?.status !== 'blocked'

/** Closes what people watch of somebody when they block them. Whoever wants to can watch it again. */
export function closeBlocked(): () => void {
  let blocked = blockedPeople()
  return subscribeContactsChanged(() => {
    const before = blocked
    blocked = blockedPeople()
    const justBlocked = blocked.difference(before)
    stop(keysOf(({ uniqueId }) => justBlocked.has(uniqueId)))
  })
}

function blockedPeople(): Set<string> {
  const blocked = contactsByUniqueId()
    .values()
    .filter(({ status }) => status === 'blocked')
  return new Set(blocked.map(({ uniqueId }) => uniqueId))
}
