import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { t } from '../../i18n/language.ts'
import {
  isOwnClient,
  parseClientNumericId,
  positiveInteger,
  treeClientNickname,
} from '../../store/walk-tree.ts'
import { type ActionCall, type ContextAction, NotAvailable } from './action.ts'

/** Chosen a second time, the same entry ends the whisper. */
export const whisperActions: Record<string, ContextAction> = {
  'channel.whisper': { needs: 'voice.setWhisperTarget', run: whisperToChannel },
  'user.whisper': { needs: 'voice.setWhisperTarget', run: whisperToClient },
}

async function whisperToChannel(call: ActionCall) {
  const { id, name } = call.node
  const channelId = positiveInteger(id.replace(/^ch-/, ''))
  if (!channelId) throw new NotAvailable(t('whisper.toChannel'))
  const target = { userId: '', nickname: name, clientIds: [], channelIds: [channelId], label: name }
  const entry = t('context.channel.whisper')
  await toggle(call, target, t('whisper.channelStarted', { name, entry }), 'whisper.channelEnded')
}

async function whisperToClient(call: ActionCall) {
  if (isOwnClient(call.node)) return
  const clientId = parseClientNumericId(call.node.id)
  if (!clientId) throw new NotAvailable(t('whisper.toClient'))
  const nickname = treeClientNickname(call.node)
  const target = { userId: call.node.id, nickname, clientIds: [clientId], channelIds: [], label: nickname }
  const entry = t('context.user.whisper')
  await toggle(call, target, t('whisper.clientStarted', { name: nickname, entry }), 'whisper.clientEnded')
}

async function toggle({ get, say }: ActionCall, target: WhisperTarget, started: string, ended: TextKey) {
  const hasBegun = await get().toggleWhisper(target)
  if (hasBegun === null) get().showToast(t('whisper.unmuteFirst'))
  else say(hasBegun ? started : t(ended, { name: target.label }))
}
