import type { HostMessage } from '@brondal/shared/connect/records.ts'
import { Notice } from '../dialogs/Notice.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { DialogProps } from '../store/subject.ts'

/** What a server has everybody read who comes. */
export function HostMessageDialog({ target, onClose }: DialogProps<HostMessage>) {
  const t = useT()
  return (
    <Notice title={t('serverEdit.section.hostMessage')} onClose={onClose}>
      <strong className="selectable">{target.serverName}</strong>
      <p className="disconnect-message selectable">{target.message}</p>
    </Notice>
  )
}
