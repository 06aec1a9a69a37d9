/*
 * Shows and edits one contact, with the name on top and the other settings spread over tabs. Edits
 * from the tabs and from the name field run through `change`, which stores the contact and then
 * brings the local mute of that person in line. The general tab also removes the contact after a
 * question and opens the form for an offline message. Nothing is kept for a later save: the fields
 * read from the `contact` prop, which has to be renewed after each store.
 */
import { useState } from 'react'
import { isServed } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { TabbedPanel } from '../tabs/TabbedPanel.tsx'
import { ContactChoice, IgnoreSwitches, STATUS_TEXTS } from './ContactChoices.tsx'
import type { Contact } from './contact.ts'
import { removeContact, setContactStatus, upsertContact } from './contacts.ts'
import { isSilenced } from './defaults.ts'
import { contactListLabel, resolveContactDisplayName } from './display-name.ts'

/**
 * The ids are also the ends of the `contacts.tab.` text keys, so a new tab needs a text of that
 * name.
 */
const TABS = ['general', 'display', 'ignore', 'whisper'] as const
type Tab = (typeof TABS)[number]

/** All that is set for one contact. Each change holds at once. */
export function ContactDetails({ contact }: { contact: Contact }) {
  const t = useT()
  const [shown, setShown] = useState<Tab>('general')

  // A status goes through setContactStatus, as entering or leaving 'blocked' also resets the
  // ignore flags and whisper. On that path other fields in the same change would be dropped, which
  // is why controls send one setting at a time.
  function change(fields: Partial<Contact>) {
    const { uniqueId } = contact
    const changed = fields.status
      ? setContactStatus(uniqueId, fields.status)
      : upsertContact(uniqueId, fields)
    const isSilent = isSilenced(changed)
    // `contact` is still the state before the change. The mute is touched only when silence begins
    // or ends, so renaming somebody who was muted by hand in the channel does not unmute them.
    if (isSilent !== isSilenced(contact)) useClientStore.getState().applyContactLocalMute(uniqueId, isSilent)
  }

  return (
    <>
      <label className="field">
        {t('contacts.customName')}
        <input
          value={contact.customName}
          placeholder={contact.nickname || t('contacts.displayNamePlaceholder')}
          onChange={({ target }) => change({ customName: target.value })}
        />
      </label>
      <TabbedPanel<Tab>
        tabs={TABS.map((id) => ({ id, title: t(`contacts.tab.${id}`) }))}
        shown={shown}
        onShow={setShown}
      >
        {shown === 'general' && <General contact={contact} onChange={change} />}
        {shown === 'display' && <ContactChoice name="displayMode" of={contact} onChange={change} />}
        {shown === 'ignore' && <IgnoreSwitches of={contact} onChange={change} />}
        {shown === 'whisper' && (
          <>
            <ContactChoice name="whisper" of={contact} onChange={change} />
            <p className="muted">{t('contacts.whisperHint')}</p>
          </>
        )}
      </TabbedPanel>
    </>
  )
}

function General({ contact, onChange }: { contact: Contact; onChange(change: Partial<Contact>): void }) {
  const t = useT()
  // Without a connection there is no button for an offline message, and isServed has to agree as
  // well.
  const isConnected = useClientStore(({ connectionState }) => connectionState === 'connected')
  const { uniqueId, nickname, status } = contact
  const name = contactListLabel(contact)

  async function remove() {
    const question = t('contacts.removeConfirm', { name })
    // Anything but a yes leaves the contact and the mute as they were.
    if (!(await askToConfirm({ question, act: t('contacts.removeContact') }))) return
    removeContact(uniqueId)
    // Once the contact is gone, nothing here could lift the mute that it brought. Somebody who was
    // not silenced by the contact keeps the local mute they have.
    if (isSilenced(contact)) useClientStore.getState().applyContactLocalMute(uniqueId, false)
  }
  function write() {
    // `as const` keeps `mode` a literal type; otherwise it would widen to string.
    const request = { mode: 'offlineMessageForm', targetUid: uniqueId, targetName: name } as const
    useClientStore.getState().openDialog('adminTool', request)
  }

  return (
    <>
      <ContactChoice name="status" of={contact} onChange={onChange} />
      <label className="field">
        {t('contacts.phoneticName')}
        <input
          value={contact.phoneticName}
          placeholder={t('contacts.phoneticPlaceholder')}
          onChange={({ target }) => onChange({ phoneticName: target.value })}
        />
      </label>
      <p className="muted">
        {t('contacts.metaLine', {
          status: t(STATUS_TEXTS[status]),
          display: resolveContactDisplayName(contact, nickname || '—'),
          nickname: nickname || '—',
        })}
      </p>
      <div className="contact-actions">
        {isConnected && isServed('connection.sendOfflineMessage') && (
          <button type="button" onClick={write}>
            {t('context.user.offlineMessage')}
          </button>
        )}
        <button type="button" onClick={remove}>
          {t('contacts.removeContact')}
        </button>
      </div>
    </>
  )
}
