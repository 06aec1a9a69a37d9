import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { detailsInWords } from '../../protocol/server-errors.ts'

/** What our own server says where nobody has typed a reason. */
const WORDS_OF_SERVER = new Map<string, TextKey>([
  ['channel deleted', 'leaveReason.channelDeleted'],
  ['idle for too long', 'leaveReason.idle'],
])

/** Why somebody had to go, as people read it; empty when nobody has said. */
export function leaveReason({ reasonmsg = '' }: NotifyRow): string {
  const said = reasonmsg.trim()
  const key = WORDS_OF_SERVER.get(said)
  return key ? t(key) : detailsInWords(said)
}
