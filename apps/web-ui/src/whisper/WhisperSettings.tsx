/*
 * Draws the settings page for whispers out of three groups: whose whispers are wanted, what
 * happens when one comes in, and buttons that open the lists, the contacts and the history. The
 * component holds no state of its own. Its controls are bound by key to stored settings, so a
 * change is handed on at once and there is no step for saving. The keys and their defaults are
 * registered in subject.ts, which also loads this page on demand.
 */
import { requestOpenContactsDialog } from '../contacts/contacts.ts'
import { PersistentCheckbox, SettingsGroup, SettingsRow, usePersistent } from '../controls/controls.tsx'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { requestOpenWhisperHistory, requestOpenWhisperListsDialog } from './open-requests.ts'

export function WhisperSettings() {
  const t = useT()
  return (
    <>
      <IncomingRightsGroup />
      <SettingsGroup title={t('settings.whisper.incomingSettings')}>
        <PersistentCheckbox
          setting="brondal.settings.whisper.notifySound"
          label={t('settings.whisper.notifySound')}
        />
        <PersistentCheckbox
          setting="brondal.settings.whisper.autoOpenHistory"
          label={t('settings.whisper.autoOpenHistory')}
        />
        <HistoryTtlSetting />
      </SettingsGroup>
      <SettingsGroup
        title={t('settings.whisper.listsTitle')}
        description={t('settings.whisper.listsDescription')}
      >
        <button type="button" onClick={requestOpenWhisperListsDialog}>
          <SpriteIcon id="client-whisperlists" />
          {t('settings.whisper.listsButton')}
        </button>
        <button type="button" onClick={() => requestOpenContactsDialog()}>
          <SpriteIcon id="client-contact" />
          {t('settings.whisper.contactsButton')}
        </button>
        <button type="button" onClick={requestOpenWhisperHistory}>
          <SpriteIcon id="client-whisper" />
          {t('settings.whisper.openHistory')}
        </button>
      </SettingsGroup>
    </>
  )
}

function IncomingRightsGroup() {
  const t = useT()
  // All three radio buttons share this one value: the checked one is whichever equals it, and
  // choosing another hands its rights to onChange.
  const { value, onChange } = usePersistent('brondal.settings.whisper.incomingRights')
  // With "as const" the rights stay literal types that can be compared with the setting and
  // written to it. Apart from rights, the fields are spread onto the row, so a hint can be given
  // for one choice and left out for the others.
  const choices = [
    { rights: 'contacts-allow', label: t('settings.whisper.contactsAllow') },
    { rights: 'contacts-deny', label: t('settings.whisper.contactsDeny') },
    { rights: 'deny-all', label: t('settings.whisper.denyAll'), hint: t('settings.whisper.denyAllHint') },
  ] as const
  return (
    <SettingsGroup
      title={t('settings.whisper.incomingRights')}
      description={t('settings.whisper.incomingRightsDescription')}
    >
      {choices.map(({ rights, ...texts }) => (
        <SettingsRow key={rights} {...texts}>
          {(names) => (
            <input
              {...names}
              type="radio"
              name="incoming-rights"
              checked={rights === value}
              onChange={() => onChange(rights)}
            />
          )}
        </SettingsRow>
      ))}
    </SettingsGroup>
  )
}

function HistoryTtlSetting() {
  const t = useT()
  // Carries the value and its onChange together, so it can be spread onto the number field. The
  // limits there, 1 to 120, match those with which subject.ts registers the setting.
  const minutes = usePersistent('brondal.settings.whisper.historyTtlMinutes')
  return (
    <SettingsRow label={t('settings.whisper.historyTtl')}>
      {(names) => (
        <>
          <NumberInput {...names} {...minutes} min={1} max={120} />
          {t('settings.whisper.minutes')}
        </>
      )}
    </SettingsRow>
  )
}
