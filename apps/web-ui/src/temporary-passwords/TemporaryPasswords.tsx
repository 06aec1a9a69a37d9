import type { TemporaryServerPasswordEntry } from '@brondal/shared/temporary-passwords/records.ts'
import { DeleteButton } from '../dialogs/DeleteButton.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { type Column, Table } from '../table/Table.tsx'
import { formatTime } from '../table/time.ts'
import { copyText } from '../text-input/copy-text.ts'
import { showCopyFallback } from '../text-input/tab-prompt.ts'
import type { ToolProps } from '../tool-frame/request.ts'
import { ToolFrame } from '../tool-frame/ToolFrame.tsx'
import { useToolList } from '../tool-frame/use-tool.ts'
import { NewPasswordFields, useNewPassword } from './NewPasswordFields.tsx'
import { remainingTime } from './password.ts'

/** Passwords that let people in for an evening, into a channel if need be. */
export function TemporaryPasswords({ onClose }: ToolProps<'tempPasswords'>) {
  const t = useT()
  const { ask, act, change, reload, rows, error, note } = useToolList(
    ({ ask }) => ask('connection.listTemporaryServerPasswords'),
    'adminTools.emptyPasswords',
  )
  const fields = useNewPassword()

  async function create() {
    await act(ask('connection.createTemporaryServerPassword', fields.password)).finally(reload)
    // People go on to copy it.
    return false
  }

  const columns: Column<TemporaryServerPasswordEntry>[] = [
    {
      id: 'password',
      title: t('adminTools.password'),
      cell: ({ password }) => <span className="selectable">{password}</span>,
    },
    { id: 'description', title: t('adminTools.description'), cell: ({ description }) => description },
    {
      id: 'expires',
      title: t('adminTools.expires'),
      width: '8em',
      cell: ({ end }) => <span title={formatTime(end)}>{remainingTime(end)}</span>,
    },
    {
      id: 'actions',
      title: '',
      width: '70px',
      cell: (entry) => (
        <>
          <button
            type="button"
            className="quiet"
            title={t('adminTools.copy')}
            aria-label={t('adminTools.copy')}
            onClick={() => copy(entry.password)}
          >
            <SpriteIcon id="client-copy" />
          </button>
          <DeleteButton
            onDelete={() =>
              change(ask('connection.deleteTemporaryServerPassword', { password: entry.password }), entry)
            }
          />
        </>
      ),
    },
  ]

  async function copy(password: string) {
    if (!(await copyText(password))) await showCopyFallback(t('adminTools.password'), password)
  }

  return (
    <ToolFrame
      mode="tempPasswords"
      width={640}
      error={error}
      canConfirm={fields.isComplete}
      onConfirm={create}
      onClose={onClose}
    >
      <NewPasswordFields {...fields} />
      <Table
        label={t('adminTools.tempPasswords')}
        columns={columns}
        rows={rows}
        keyOf={({ password }) => password}
        note={note}
      />
    </ToolFrame>
  )
}
