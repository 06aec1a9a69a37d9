import type { PrivilegeKeyEntry } from '@brondal/shared/privilege-keys/records.ts'
import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { List } from '../table/use-list.ts'
import '../text-input/field-with-button.css'

/** What a key is for, in people's own words. */
export function KeyDescription({
  selected: { token, description },
  list,
}: {
  selected: PrivilegeKeyEntry
  list: List<PrivilegeKeyEntry>
}) {
  const t = useT()
  const { ask } = useShownTab()
  const [typed, setTyped] = useState(description)
  const save = () =>
    list.whileBusy(async () => {
      await ask('connection.editPrivilegeKey', { token, description: typed })
      await list.reload()
      useClientStore.getState().showToast(t('privilegeKey.updated'))
    })
  return (
    <div className="field-with-button">
      <label className="field">
        {t('infoPanel.description')}
        <input
          value={typed}
          maxLength={255}
          autoComplete="off"
          onChange={({ target }) => setTyped(target.value)}
        />
      </label>
      <button type="button" disabled={list.isBusy || typed === description} onClick={save}>
        {t('common.save')}
      </button>
    </div>
  )
}
