/*
 * Draws a number field for each power in SECTIONS, group by group. Values come from
 * form.neededPowers and go back through changePower, which marks the single power as touched and
 * not the whole set. That way a fresh load can replace the others and keep what people typed.
 */
import type { NeededPower } from '@brondal/shared/channels/needed-powers.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { NumberField } from '../dialogs/NumberField.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ChannelEdit } from './edit-state.ts'

/**
 * The order here is the order on the page. The type leaves each power optional, so one that is
 * missing here raises no type error and simply has no field.
 */
const SECTIONS: { title: TextKey; powers: { [Power in NeededPower]?: TextKey } }[] = [
  {
    title: 'channelEdit.section.normalPowers',
    powers: {
      join: 'channelEdit.power.join',
      view: 'channelEdit.power.view',
      subscribe: 'channelEdit.power.subscribe',
      descriptionView: 'channelEdit.powerDescriptionView',
      modify: 'channelEdit.power.modify',
      delete: 'channelEdit.power.delete',
    },
  },
  {
    title: 'channelEdit.section.filetransferPowers',
    powers: {
      browse: 'channelEdit.power.browse',
      upload: 'channelEdit.power.upload',
      download: 'channelEdit.power.download',
      rename: 'channelEdit.power.rename',
      directoryCreate: 'channelEdit.powerDirectoryCreate',
    },
  },
]

export function PermissionsTab({ edit: { form, isLoading, changePower } }: { edit: ChannelEdit }) {
  const t = useT()
  return SECTIONS.map(({ title, powers }) => (
    <fieldset key={title} className="powers" disabled={isLoading}>
      <legend>{t(title)}</legend>
      {(Object.entries(powers) as [NeededPower, TextKey][]).map(([power, label]) => (
        <NumberField
          key={power}
          label={`${t(label)}:`}
          value={form.neededPowers[power]}
          onChange={(value) => changePower(power, value)}
        />
      ))}
    </fieldset>
  ))
}
