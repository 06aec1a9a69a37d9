/*
 * Puts the contact list beside an editor for either the chosen contact or the defaults. The choice
 * is one id in the client store, so it outlives the dialog, while the contacts themselves come
 * from useContactsByUniqueId. On opening, a wanted contact is chosen first, and a second effect
 * then sees to it that somebody is chosen as long as there are contacts. The details are keyed by
 * unique id, so another contact starts with a fresh first tab.
 */
import { useLayoutEffect, useMemo, useState } from 'react'
import { FloatingDialog } from '../dialogs/FloatingDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { ContactDetails } from './ContactDetails.tsx'
import { ContactList } from './ContactList.tsx'
import { normalizeContactUniqueId } from './contact.ts'
import { byName, saveContactDefaults } from './contacts.ts'
import './contacts.css'
import { DefaultsEditor } from './DefaultsEditor.tsx'
import { useContactsByUniqueId } from './use-contacts.ts'

const choose = (chosenContactId: string) => useClientStore.setState({ chosenContactId })

/** Whom to choose. Otherwise it is the one who was chosen before. */
export type ContactsTarget = true | { uniqueId: string }

/** Friends, pests and everybody else whom people want to know again. */
export function ContactsDialog({ target, onClose }: DialogProps<ContactsTarget>) {
  const t = useT()
  const byId = useContactsByUniqueId()
  const contacts = useMemo(() => byName([...byId.values()]), [byId])
  // Undefined if the id belongs to nobody any more, for instance right after a removal, until the
  // effect below has chosen again.
  const chosen = byId.get(useClientStore((state) => state.chosenContactId))
  const [isSettingDefaults, setSettingDefaults] = useState(false)
  const defaults = useSetting('brondal.contacts.defaults.v1')

  // Normalized like the keys of the map, as an escaped id would otherwise not be found.
  const wantedId = target === true ? '' : normalizeContactUniqueId(target.uniqueId)
  useLayoutEffect(() => {
    if (byId.has(wantedId)) choose(wantedId)
    // It opens for this one, and then people choose.
  }, [wantedId])
  // Runs after the effect above and depends on that order. It asks the store and not `chosen`,
  // which dates from the drawing and would miss a choice made a moment ago, so the first contact
  // would replace the wanted one.
  useLayoutEffect(() => {
    const isSomebodyChosen = byId.has(useClientStore.getState().chosenContactId)
    if (!isSomebodyChosen && contacts[0]) choose(contacts[0].uniqueId)
  }, [byId, contacts])

  function show(uniqueId: string) {
    // Picking a row also leaves the defaults, or the click would seem to do nothing.
    choose(uniqueId)
    setSettingDefaults(false)
  }

  return (
    <FloatingDialog
      title={t('menu.self.contacts')}
      icon="client-contact"
      width={780}
      buttons={
        <button
          type="button"
          aria-pressed={isSettingDefaults}
          onClick={() => setSettingDefaults(!isSettingDefaults)}
        >
          {t('contacts.defaults')}
        </button>
      }
      onClose={onClose}
    >
      <div className="contacts">
        <ContactList
          contacts={contacts}
          selectedId={isSettingDefaults ? undefined : chosen?.uniqueId}
          onSelect={show}
        />
        <div className="contact-details">
          {isSettingDefaults ? (
            <DefaultsEditor defaults={defaults} onChange={saveContactDefaults} />
          ) : chosen ? (
            <ContactDetails key={chosen.uniqueId} contact={chosen} />
          ) : (
            <div className="notice">
              <SpriteIcon id="client-contact" size={32} />
              <h2>{t('contacts.placeholderTitle')}</h2>
              <p>{t('contacts.placeholderBody')}</p>
            </div>
          )}
        </div>
      </div>
    </FloatingDialog>
  )
}
