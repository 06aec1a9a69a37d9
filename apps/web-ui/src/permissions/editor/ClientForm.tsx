import { type ChangeEvent, type FormEvent, useState } from 'react'
import { idWithName, useLastNames } from '../../client-database/last-names.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useShownTab } from '../../store/client-store.ts'
import { positiveInteger } from '../../store/walk-tree.ts'
import type { UseEditor } from './editor.ts'

/** Finds somebody by the id under which the server remembers them, or by the one that they have while they are online. */
export function ClientForm({ useEditor }: { useEditor: UseEditor }) {
  const t = useT()
  const { ask } = useShownTab()
  const active = useEditor((state) => state.clientDatabaseId)
  const names = useLastNames(active ? [active] : [])
  const isBusy = useEditor((state) => state.isBusy)
  const { act, choose } = useEditor.getState()
  /** One of the two ids is enough: the other field empties. */
  const [typed, setTyped] = useState<{ databaseId?: string; clientId?: string }>({ databaseId: undefined })
  const isUntouched = typed.databaseId === undefined && typed.clientId === undefined

  function load(event: FormEvent) {
    event.preventDefault()
    if (isUntouched && active) return
    act(async () => {
      const clientId = positiveInteger(typed.clientId) ?? undefined
      const clientDatabaseId =
        positiveInteger(typed.databaseId) ??
        (await ask('permissions.resolveClientDatabaseId', { clientId })).clientDatabaseId
      setTyped({})
      choose({ clientDatabaseId })
    })
  }

  const field = (name: keyof typeof typed) => ({
    inputMode: 'numeric' as const,
    value: typed[name] ?? '',
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => setTyped({ [name]: target.value }),
  })

  return (
    <form className="client-form" onSubmit={load}>
      <label className="field">
        {t('permissions.field.clientDbId')}
        <input {...field('databaseId')} {...(isUntouched && active && { value: active })} />
      </label>
      <label className="field">
        {t('permissions.field.orClientId')}
        <input {...field('clientId')} />
      </label>
      <footer>
        <span className="muted">
          {active && t('permissions.activeDbId', { id: idWithName(active, names) })}
        </span>
        <button type="submit" disabled={isBusy}>
          {t('permissions.load')}
        </button>
      </footer>
    </form>
  )
}
