/*
 * Turns a contact's last sighting into one line of text: no date gives a fixed phrase, no server
 * gives the date alone.
 */
import { getIntlLocale, t } from '../i18n/language.ts'
import type { Contact } from './contact.ts'

const MOST_OF_SERVER_NAME = 28

/** On which day and where somebody was there last. */
export function formatLastSeen({ lastSeenAt, lastSeenServer }: Contact): string {
  if (lastSeenAt === null) return t('contacts.notSeenYet')
  const date = new Date(lastSeenAt).toLocaleDateString(getIntlLocale(), {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
  })
  if (!lastSeenServer) return date
  const isLong = lastSeenServer.length > MOST_OF_SERVER_NAME
  // A name of 29 characters keeps its first 26 and gets an ellipsis, 27 in all; one of 28 stays
  // whole.
  const server = isLong ? `${lastSeenServer.slice(0, MOST_OF_SERVER_NAME - 2)}…` : lastSeenServer
  return t('contacts.lastSeenOn', { date, server })
}
