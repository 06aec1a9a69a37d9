import type { EditChannelRequest } from '@brondal/shared/channel-edit/records.ts'
import type { AskTab } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'

/** Two people may write one description. Whoever is second is asked before the text of the first is lost. */
export async function mayReplaceDescription(
  ask: AskTab,
  { channelId, description }: EditChannelRequest,
  begunWith: string | null,
): Promise<boolean> {
  if (description === undefined) return true
  const now = await ask('connection.getChannelEditDetails', { channelId, refresh: true }).catch(() => null)
  // Where it cannot be read, the server decides about the edit.
  if (typeof now?.description !== 'string' || [begunWith, description].includes(now.description)) return true
  return askToConfirm({
    question: t('channelDescription.replace'),
    act: t('channelFiles.replace'),
    suggestsCancel: true,
  })
}
