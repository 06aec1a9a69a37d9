import { useSyncExternalStore } from 'react'
import { type Contact, loadContacts, subscribeContactsChanged } from './contacts.ts'

type Contacts = ReadonlyMap<string, Contact>
let contacts: Contacts | undefined

/** The contacts by their unique id. A view is drawn again when they change, in whatever window. */
export const useContactsByUniqueId = (): Contacts => useSyncExternalStore(follow, read)

const read = () => (contacts ??= new Map(loadContacts().map((contact) => [contact.uniqueId, contact])))

function follow(redraw: () => void) {
  // They may have changed while no view was there to hear of it.
  contacts = undefined
  return subscribeContactsChanged(() => {
    contacts = undefined
    redraw()
  })
}
