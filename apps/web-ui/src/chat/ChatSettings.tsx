import {
  PersistentCheckbox,
  PersistentRange,
  SettingsGroup,
  SettingsRow,
  SwitchRow,
  usePersistent,
} from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'

/** What follows from another setting shows what holds, and cannot be changed meanwhile. */
export function ChatSettings() {
  const t = useT()
  const hasFixedTimes = useSetting('brondal.settings.chat.fixedTimestamp')
  const relativeTimes = usePersistent('brondal.settings.chat.colloquialTimestamp')
  const writesMarkdown = useSetting('brondal.settings.chat.markdown')
  const bbcode = usePersistent('brondal.settings.chat.bbcode')
  return (
    <>
      <SettingsGroup title={t('settings.chat.timestamps')}>
        <PersistentCheckbox
          setting="brondal.settings.chat.fixedTimestamp"
          label={t('settings.chat.fixedTimestamp')}
        />
        <SwitchRow
          {...relativeTimes}
          label={t('settings.chat.colloquialTimestamp')}
          hint={t('settings.chat.colloquialTimestampHint')}
          value={relativeTimes.value && !hasFixedTimes}
          disabled={hasFixedTimes}
        />
      </SettingsGroup>
      <SettingsGroup title={t('settings.chat.behavior')}>
        <PersistentCheckbox
          setting="brondal.settings.chat.highlightName"
          label={t('settings.chat.highlightName')}
        />
        <HighlightWordsSetting />
        <PersistentCheckbox
          setting="brondal.settings.chat.autoLoadImages"
          label={t('settings.chat.autoLoadImages')}
        />
        <PersistentCheckbox
          setting="brondal.settings.chat.switchClient"
          label={t('settings.chat.switchClient')}
        />
        <PersistentCheckbox
          setting="brondal.settings.chat.switchChannel"
          label={t('settings.chat.switchChannel')}
        />
      </SettingsGroup>
      <SettingsGroup title={t('settings.chat.formatting')}>
        <PersistentCheckbox
          setting="brondal.settings.chat.coloredEmoji"
          label={t('settings.chat.coloredEmoji')}
        />
        <PersistentCheckbox setting="brondal.settings.chat.detectUrl" label={t('settings.chat.detectUrl')} />
        <PersistentCheckbox setting="brondal.settings.chat.markdown" label={t('settings.chat.markdown')} />
        <SwitchRow
          {...bbcode}
          label={t('settings.chat.bbcode')}
          value={bbcode.value || writesMarkdown}
          disabled={writesMarkdown}
        />
        <PersistentRange
          setting="brondal.settings.chat.fontSize"
          label={t('settings.chat.fontSize')}
          min={70}
          max={150}
          unit="%"
        />
      </SettingsGroup>
    </>
  )
}

/** They count only while lines are highlighted at all. */
function HighlightWordsSetting() {
  const t = useT()
  const { value, onChange } = usePersistent('brondal.settings.chat.highlightWords')
  const isUsed = useSetting('brondal.settings.chat.highlightName')
  return (
    <SettingsRow label={t('settings.chat.highlightWords')} hint={t('settings.chat.highlightWordsHint')}>
      {(names) => (
        <textarea
          {...names}
          rows={3}
          value={value}
          disabled={!isUsed}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </SettingsRow>
  )
}
