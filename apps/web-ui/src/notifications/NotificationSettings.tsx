import { useState } from 'react'
import { SettingsGroup, usePersistent } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { eventSetting, type ToldKind, type Way } from './event-settings.ts'
import './notifications.css'

const GROUPS = [
  {
    name: 'messages',
    events: [
      { kind: 'poke', text: 'pokeReceived' },
      { kind: 'poke-sent', text: 'pokeSent' },
      { kind: 'chat', text: 'privateMessageReceived' },
      { kind: 'chat-sent', text: 'privateMessageSent' },
    ],
  },
  {
    name: 'view',
    events: [
      { kind: 'view-enter', text: 'clientEnteredView' },
      { kind: 'view-enter-channel', text: 'clientEnteredViewAndChannel' },
      { kind: 'moved-kicked', text: 'clientMovedOrKicked' },
    ],
  },
  {
    name: 'server',
    events: [
      { kind: 'server-message', text: 'serverMessageSent' },
      { kind: 'server-closed', text: 'serverClosed' },
    ],
  },
  {
    name: 'connection',
    events: [
      { kind: 'connecting', text: 'connecting' },
      { kind: 'connected', text: 'connected' },
    ],
  },
] as const satisfies { name: string; events: { kind: ToldKind; text: string }[] }[]

const WAYS = [
  { way: 'focus', head: 'settings.notifications.colFocus' },
  { way: 'notify', head: 'settings.notifications.colNotify' },
  { way: 'log', head: 'settings.notifications.colLog' },
] as const

/** Private messages stand in their own conversation, and in no log. */
const isLogged = (kind: ToldKind) => kind !== 'chat' && kind !== 'chat-sent'

export function NotificationSettings() {
  const t = useT()
  const [query, setQuery] = useState('')
  const groups = GROUPS.map(({ name, events }) => ({
    title: t(`settings.notifications.group.${name}`),
    events: events.map(({ kind, text }) => ({ kind, title: t(`settings.notifications.${text}`) })),
  }))
  const found = searchEvents(groups, query)
  return (
    <SettingsGroup
      title={t('settings.notifications.events')}
      description={t('settings.notifications.eventsDescription')}
    >
      <div className="wide notification-search">
        <input
          type="search"
          placeholder={t('settings.notifications.filterPlaceholder')}
          aria-label={t('settings.notifications.filterPlaceholder')}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
        />
      </div>
      {found.length === 0 ? (
        <p className="wide muted">{t('settings.notifications.empty')}</p>
      ) : (
        <table className="notification-table">
          <thead>
            <tr>
              <th>{t('settings.notifications.colEvent')}</th>
              {WAYS.map(({ way, head }) => (
                <th key={way}>{t(head)}</th>
              ))}
            </tr>
          </thead>
          {found.map(({ title, events }) => (
            <tbody key={title}>
              <tr>
                <th colSpan={4} scope="rowgroup">
                  {title}
                </th>
              </tr>
              {events.map((event) => (
                <tr key={event.kind}>
                  <td>{event.title}</td>
                  {WAYS.map(({ way, head }) => (
                    <td key={way}>
                      {(way !== 'log' || isLogged(event.kind)) && (
                        <NotificationToggle
                          kind={event.kind}
                          way={way}
                          label={`${event.title}: ${t(head)}`}
                        />
                      )}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          ))}
        </table>
      )}
    </SettingsGroup>
  )
}

function NotificationToggle({ kind, way, label }: { kind: ToldKind; way: Way; label: string }) {
  const { value, onChange } = usePersistent(eventSetting(kind, way))
  return (
    <input
      type="checkbox"
      aria-label={label}
      checked={value}
      onChange={({ target }) => onChange(target.checked)}
    />
  )
}

type Group = { title: string; events: { kind: ToldKind; title: string }[] }

/** The events that have the text in their title. Where a group has it, all of them. */
function searchEvents(groups: Group[], query: string): Group[] {
  const wanted = query.trim().toLowerCase()
  const fits = ({ title }: { title: string }) => title.toLowerCase().includes(wanted)
  return groups
    .map((group) => (fits(group) ? group : { ...group, events: group.events.filter(fits) }))
    .filter(({ events }) => events.length > 0)
}
