import type { Contact } from './contact.ts'

/** What people call a contact, as they chose to see it. */
export function resolveContactDisplayName(contact: Contact | undefined, nickname: string): string {
  const name = nickname.trim() || 'Unbekannt'
  const customName = contact?.customName.trim() || name
  if (!contact || contact.displayMode === 'nickname-only') return name
  return contact.displayMode === 'custom-only' ? customName : `[${customName}] ${name}`
}

const SHOWN_OF_UNIQUE_ID = 12

/** How the list of contacts names somebody. A contact without a nickname is told by the start of the unique id. */
export const contactListLabel = (contact: Contact): string =>
  resolveContactDisplayName(contact, contact.nickname || contact.uniqueId.slice(0, SHOWN_OF_UNIQUE_ID))

/** The name of a contact's row. The groups around the nickname stay, the away message goes when it is ignored. */
export function formatContactTreeLabel(
  nodeName: string,
  nickname: string,
  awayMessage: string,
  contact: Contact,
): string {
  const name = nickname.trim() || nodeName
  const shown = resolveContactDisplayName(contact, name)
  const label = nodeName.includes(name) ? replaceLast(nodeName, name, shown) : shown
  const away = awayMessage.trim()
  return contact.ignore.awayMessage && away ? replaceLast(label, ` (${away})`, '') : label
}

function replaceLast(text: string, needle: string, replacement: string): string {
  const at = text.lastIndexOf(needle)
  return at < 0 ? text : text.slice(0, at) + replacement + text.slice(at + needle.length)
}
