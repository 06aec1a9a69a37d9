/*
 * Edits the settings for new contacts with the same controls that a single contact has.
 */
import { useT } from '../i18n/I18nProvider.tsx'
import { ContactChoice, IgnoreSwitches } from './ContactChoices.tsx'
import type { ContactDefaults } from './defaults.ts'

/** What new contacts start with. */
export function DefaultsEditor({
  defaults,
  onChange,
}: {
  defaults: ContactDefaults
  onChange(defaults: ContactDefaults): void
}) {
  const t = useT()
  const choice = {
    of: defaults,
    // The controls report one field, but the whole record is stored, so the rest is filled in from
    // the current defaults.
    onChange: (change: Partial<ContactDefaults>) => onChange({ ...defaults, ...change }),
  }
  return (
    <>
      <h2>{t('contacts.defaultsTitle')}</h2>
      <p className="muted">{t('contacts.defaultsIntro')}</p>
      <ContactChoice name="status" {...choice} />
      <ContactChoice name="displayMode" {...choice} />
      <IgnoreSwitches {...choice} />
      <ContactChoice name="whisper" {...choice} />
    </>
  )
}
