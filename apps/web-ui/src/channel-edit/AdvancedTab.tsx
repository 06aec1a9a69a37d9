/*
 * Draws the less common settings: phonetic name, delete delay, voice encryption and the two user
 * limits. It keeps no state of its own: values come from the editor's form, and each input hands
 * its own key to change, which merges it and marks it as touched. The encryption mode of the whole
 * server can overrule the channel's own checkbox.
 */
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import '../text-input/field-with-button.css'
import { NumberField } from '../dialogs/NumberField.tsx'
import type { ChannelEdit } from './edit-state.ts'
import { DEFAULT_DELETE_DELAY } from './form.ts'
import { LimitField } from './LimitField.tsx'

/**
 * Only the modes that take the choice away from the channel stand here.
 */
const FORCED = { 1: 'channelEdit.encryptionForcedOff', 2: 'channelEdit.encryptionForcedOn' } as const

export function AdvancedTab({ edit: { form, encryptionMode, change } }: { edit: ChannelEdit }) {
  const t = useT()
  // The cast is for the type alone: mode 0 finds nothing and leaves the checkbox free. Mode 2
  // shows it ticked and disabled, whatever form.encrypted says. The form itself is not changed by
  // that, so a forced mode does not count as an edit.
  const forced = FORCED[encryptionMode as keyof typeof FORCED]
  return (
    <>
      <fieldset>
        <legend>{t('channelEdit.section.otherSettings')}</legend>
        <label className="field">
          {t('channelEdit.field.phoneticName')}
          <input
            value={form.phoneticName}
            spellCheck={false}
            onChange={({ target }) => change({ phoneticName: target.value })}
          />
        </label>
        <div className="field-with-button">
          <NumberField
            label={t('channelEdit.field.deleteDelay')}
            value={form.deleteDelay}
            onChange={(deleteDelay) => change({ deleteDelay })}
          />
          <button
            type="button"
            title={t('channelEdit.resetTitle')}
            aria-label={t('channelEdit.resetTitle')}
            onClick={() => change({ deleteDelay: DEFAULT_DELETE_DELAY })}
          >
            <SpriteIcon id="client-refresh" />
          </button>
        </div>
        <label className="check">
          <input
            type="checkbox"
            checked={forced ? encryptionMode === 2 : form.encrypted}
            disabled={forced !== undefined}
            onChange={({ target }) => change({ encrypted: target.checked })}
          />
          {t('channelEdit.voiceEncrypted')}
          {forced && t(forced)}
        </label>
      </fieldset>
      <LimitField
        legend={t('channelEdit.section.maxUsers')}
        words={['unlimited']}
        value={form.maxClients}
        onChange={(maxClients) => change({ maxClients })}
      />
      <LimitField
        legend={t('channelEdit.section.maxUsersInTree')}
        words={['inherited', 'unlimited']}
        value={form.maxFamilyClients}
        onChange={(maxFamilyClients) => change({ maxFamilyClients })}
      />
    </>
  )
}
