import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { ChannelEdit } from './edit-state.ts'
import { type ChannelPlace, findPlace } from './siblings.ts'

/** Where the channel stands. It follows the tree until people choose a place. */
export function PlaceField({ edit: { target, form, change } }: { edit: ChannelEdit }) {
  const t = useT()
  // The tree changes with everybody who talks, the place of a channel hardly ever.
  const place = useClientStore(({ tree }) =>
    JSON.stringify(findPlace(tree, target, form.orderAfterChannelId)),
  )
  const { siblings, after }: ChannelPlace = JSON.parse(place)
  return (
    <label className="field">
      {t('channelEdit.section.orderAfter')}
      <select value={after} onChange={({ target }) => change({ orderAfterChannelId: target.value })}>
        <option value="">{t('channelEdit.orderTop')}</option>
        {siblings.map(({ channelId, name }) => (
          <option key={channelId} value={channelId}>
            {name}
          </option>
        ))}
      </select>
    </label>
  )
}
