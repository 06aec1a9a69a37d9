import { useSyncExternalStore } from 'react'
import type { Contact } from './contact.ts'
import { contactsByUniqueId, subscribeContactsChanged } from './contacts.ts'

/** The contacts by their unique id. A view is drawn again when they change, in whatever window. */
export const useContactsByUniqueId = (): ReadonlyMap<string, Contact> =>
  useSyncExternalStore(subscribeContactsChanged, contactsByUniqueId)
