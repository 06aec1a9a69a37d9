import { dialog } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import type { Session } from '../session/session.ts'
import type { VoipBlacklistService } from './blacklist.ts'

const WARNINGS = {
  blacklisted: { message: 'voip.blacklist.message', detail: 'voip.blacklist.detail' },
  marked: { message: 'voip.marked.message', detail: 'voip.marked.detail' },
} as const

/** Asks people before they connect to a bad server. Fails with 'voip.connectionRejected' when they do not want to. */
export async function warnOfBadServer(
  blacklist: Pick<VoipBlacklistService, 'findVerdict'>,
  { service }: Session,
  address: string,
): Promise<void> {
  const verdict = await blacklist.findVerdict(address)
  if (!verdict) return
  const { message, detail } = WARNINGS[verdict]
  service.pushEvent(t(message), 'error')
  const { response } = await dialog.showMessageBox({
    type: 'warning',
    title: t('common.warning'),
    message: t(message),
    detail: t(detail),
    buttons: [t('common.connect'), t('common.cancel')],
    defaultId: 1,
    cancelId: 1,
  })
  if (response === 0) return
  service.pushEvent(t('voip.connectionRejected'), 'error')
  throw new Failure('voip.connectionRejected')
}
