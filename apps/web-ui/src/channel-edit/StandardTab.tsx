/*
 * Draws the main settings of a channel and ties them to the editor. Plain fields call change with
 * their own key, which also marks them as touched. The password takes its own way through
 * changePassword, as it is not part of the form. Description and place get the whole editor,
 * because one talks to another window and the other reads the channel tree.
 */
import { NumberField } from '../dialogs/NumberField.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { IconSelectButton } from '../server-icons/IconSelectButton.tsx'
import { useClientStore } from '../store/client-store.ts'
import { Choices } from './Choices.tsx'
import { DescriptionField } from './DescriptionField.tsx'
import type { ChannelEdit } from './edit-state.ts'
import { PlaceField } from './PlaceField.tsx'

/**
 * The ids are the values of form.channelType, and "as const" keeps them literal so that they fit
 * its type.
 */
const LIFETIMES = [
  { id: 'temporary', label: 'channelEdit.channelType.temporary' },
  { id: 'semi-permanent', label: 'channelEdit.channelType.semiPermanent' },
  { id: 'permanent', label: 'channelEdit.channelType.permanent' },
] as const

/**
 * The default flag can be set but not taken away: unticking calls nothing, and the box stays as
 * form.isDefault has it. Icon, password and description are locked during a save. The name and the
 * topic are not, and what people type there meanwhile remains for the next save.
 */
export function StandardTab({ edit }: { edit: ChannelEdit }) {
  const t = useT()
  // Undefined while there is no server info. Picking out the id alone spares a drawing when
  // something else in that info changes.
  const serverUniqueId = useClientStore(({ serverInfo }) => serverInfo?.uniqueId)
  // The password holds just what people type here. That the channel already has one is told by
  // form.passwordSet, which shows as a placeholder.
  const { form, password, isSaving, change, changePassword } = edit
  return (
    <>
      <div className="with-icon">
        <label className="field">
          {t('channelEdit.field.name')}
          <input
            // biome-ignore lint/a11y/noAutofocus: the window has just opened for this.
            autoFocus
            value={form.name}
            spellCheck={false}
            onChange={({ target }) => change({ name: target.value })}
          />
        </label>
        {/* The button bears its own name. */}
        <div className="icon-field">
          {t('channelEdit.field.icon')}
          <IconSelectButton
            iconId={form.iconId}
            serverUniqueId={serverUniqueId}
            size={16}
            isDisabled={isSaving}
            onChange={(iconId) => change({ iconId })}
          />
        </div>
      </div>
      <div className="side-by-side">
        <label className="field">
          {t('channelEdit.field.password')}
          <input
            type="password"
            autoComplete="new-password"
            value={password}
            placeholder={form.passwordSet ? t('channelEdit.field.passwordPlaceholderSet') : undefined}
            disabled={isSaving}
            onChange={({ target }) => changePassword(target.value)}
          />
        </label>
        <label className="field">
          {t('channelEdit.field.topic')}
          <input value={form.topic} onChange={({ target }) => change({ topic: target.value })} />
        </label>
      </div>
      <DescriptionField edit={edit} />
      <div className="side-by-side">
        <Choices
          legend={t('channelEdit.section.channelType')}
          choices={LIFETIMES.map(({ id, label }) => ({ id, label: t(label) }))}
          chosen={form.channelType}
          onChoose={(channelType) => change({ channelType })}
        />
        <div className="stacked">
          <PlaceField edit={edit} />
          <NumberField
            label={t('channelEdit.field.neededTalkPower')}
            value={form.neededTalkPower}
            onChange={(neededTalkPower) => change({ neededTalkPower })}
          />
          <label className="check" title={t('channelEdit.defaultFlagHint')}>
            <input
              type="checkbox"
              checked={form.isDefault}
              onChange={({ target }) => target.checked && change({ isDefault: true })}
            />
            {t('channelEdit.defaultChannel')}
          </label>
        </div>
      </div>
    </>
  )
}
