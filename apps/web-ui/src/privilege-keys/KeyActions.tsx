import type { PrivilegeKeyAction } from '@brondal/shared/privilege-keys/records.ts'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useShownTab } from '../store/client-store.ts'
import { useList } from '../table/use-list.ts'

const TYPES = [
  undefined,
  'privilegeKey.actionType1',
  'privilegeKey.actionType2',
  'privilegeKey.actionType3',
  'privilegeKey.actionType4',
] as const

/** What a key does besides giving its group. */
export function KeyActions({ token }: { token: string }) {
  const t = useT()
  const { ask } = useShownTab()
  const { rows, isLoading, isBusy, error, whileBusy, reload } = useList(() =>
    ask('connection.getPrivilegeKeyActions', { token }),
  )

  const remove = ({ actionId }: PrivilegeKeyAction) =>
    whileBusy(async () => {
      await ask('connection.editPrivilegeKey', { token, deleteActionIds: [actionId] })
      await reload()
    })

  function describe({ type, id1, id2, text }: PrivilegeKeyAction): string {
    const name = TYPES[type]
    return `${name ? t(name) : type} · ${id1 || id2 || text || '—'}`
  }

  return (
    <section>
      <h2>{t('privilegeKey.actions')}</h2>
      {rows.map((action) => (
        <div key={action.actionId} className="row">
          {describe(action)}
          <DeleteButton onDelete={() => isBusy || remove(action)} />
        </div>
      ))}
      {rows.length === 0 && !error && (
        <p className="muted">{t(isLoading ? 'common.loading' : 'privilegeKey.noActions')}</p>
      )}
      <ErrorMessage>{error}</ErrorMessage>
    </section>
  )
}
