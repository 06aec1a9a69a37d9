import { useMemo } from 'react'
import { useSetting } from '../settings/settings.ts'
import type { Contact } from './contact.ts'

/** The contacts by their unique id. A view is drawn again when they change, in whatever window. */
export function useContactsByUniqueId(): ReadonlyMap<string, Contact> {
  const contacts = useSetting('brondal.contacts.v1')
  return useMemo(() => new Map(contacts.map((contact) => [contact.uniqueId, contact])), [contacts])
}
