/*
 * Checks what the tray says and offers for given tabs and voice states, through the same steps in
 * order: find the tab, settle the mode, then build the tooltip or the entries. The expected texts
 * are the English ones, so the locale is set before anything runs.
 */
import type { ConnectionTabInfo } from '@brondal/shared/connect/records.ts'
import { beforeAll, expect, test } from 'vitest'
import { setAppLocale } from '../i18n/app-locale.ts'
import { findTrayTab, resolveIconMode, type TrayActions, trayEntries, trayTooltip } from './look.ts'

beforeAll(() => setAppLocale('en'))

/**
 * The state serves as the id too, so a case can name the shown tab by its state, as with shown:
 * 'error'.
 */
const tab = (
  state: ConnectionTabInfo['state'],
  more: Partial<ConnectionTabInfo> = {},
): ConnectionTabInfo => ({
  id: state,
  label: 'Home',
  address: 'example.org',
  state,
  away: false,
  awayMessage: '',
  ...more,
})
const quiet = { muted: false, deafened: false, talking: false }

test.each([
  { when: 'nobody is connected', tabs: [], reads: 'Disconnected' },
  {
    when: 'people talk',
    tabs: [tab('connected')],
    voice: { talking: true },
    reads: 'Connected: Home, Talking',
  },
  {
    when: 'the microphone was muted in the middle of a word',
    tabs: [tab('connected')],
    voice: { muted: true, talking: true },
    reads: 'Connected: Home, Microphone muted',
  },
  {
    when: 'people hear nothing either',
    tabs: [tab('connected')],
    voice: { muted: true, deafened: true },
    reads: 'Connected: Home, Speakers muted',
  },
  { when: 'the server is lost', tabs: [tab('reconnecting')], reads: 'Reconnecting…' },
  {
    when: 'people look at a closed server',
    tabs: [tab('error'), tab('connected')],
    shown: 'error',
    reads: 'Disconnected',
  },
  { when: 'no tab is shown', tabs: [tab('error'), tab('connected')], reads: 'Connected: Home' },
])('the tooltip when $when', ({ tabs, voice, shown = null, reads }) => {
  // Without a shown tab, the closed one is passed over for the connected one. When the closed one
  // is shown, it wins, and the tooltip reads "Disconnected".
  const found = findTrayTab({ activeConnectionId: shown, connections: tabs })
  const mode = resolveIconMode({ ...quiet, ...voice })
  expect(trayTooltip(found, mode)).toBe(['Brondal 2', ...reads.split(', ')].join('\n'))
})

test.each([
  { when: 'disconnected', tab: undefined, offers: ['Show Brondal 2', 'Connect to server…', 'Quit'] },
  {
    when: 'away and muted',
    tab: tab('connected', { away: true }),
    voice: { muted: true },
    offers: ['Show Brondal 2', 'Connect to server…', 'Disconnect', 'Mute speakers', 'Quit'],
  },
  {
    when: 'still connecting',
    tab: tab('connecting'),
    voice: { deafened: true },
    offers: [
      'Show Brondal 2',
      'Connect to server…',
      'Disconnect',
      'Mute microphone',
      'Unmute speakers',
      'Quit',
    ],
  },
])('the entries that can be chosen while $when', ({ tab, voice, offers }) => {
  // No entry is chosen here, so empty actions are enough. The main window counts as hidden, which
  // is why no case offers to hide it.
  const entries = trayEntries(tab, { ...quiet, ...voice }, false, {} as TrayActions)
  // Separators and disabled entries drop out. While away and muted, the entry to unmute the
  // microphone is therefore missing, but muting the speakers is still offered.
  expect(entries.flatMap((entry) => (entry !== 'separator' && entry.isEnabled ? [entry.label] : []))).toEqual(
    offers,
  )
})
