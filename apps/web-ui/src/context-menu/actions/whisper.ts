import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { WhisperTarget } from '@brondal/shared/records/chat.ts'
import {
  isOwnClient,
  parseClientNumericId,
  positiveInteger,
  treeClientNickname,
} from '../../channel-tree/walk.ts'
import { t } from '../../i18n/language.ts'
import { stopWhisper } from '../../voice/store.ts'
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
  await toggle(call, target, 'whisper.channelStarted', 'whisper.channelEnded')
}

async function whisperToClient(call: ActionCall) {
  if (isOwnClient(call.node)) return
  const clientId = parseClientNumericId(call.node.id)
  if (!clientId) throw new NotAvailable(t('whisper.toClient'))
  const nickname = treeClientNickname(call.node)
  const target = { userId: call.node.id, nickname, clientIds: [clientId], channelIds: [], label: nickname }
  await toggle(call, target, 'whisper.clientStarted', 'whisper.clientEnded')
}

async function toggle(
  { get, set, tab, say }: ActionCall,
  target: WhisperTarget,
  started: TextKey,
  ended: TextKey,
) {
  const { whisperTarget, whisperHeld } = get().voiceState
  if (whisperHeld && isSameTarget(whisperTarget, target)) {
    await stopWhisper(set, get)
    return say(t(ended, { name: target.label }))
  }
  await tab.ask('voice.setWhisperTarget', target)
  await tab.ask('voice.setWhisperHeld', true)
  set(({ voiceState }) => ({ voiceState: { ...voiceState, whisperTarget: target, whisperHeld: true } }))
  say(t(started, { name: target.label }))
}

function isSameTarget(one: WhisperTarget | undefined, other: WhisperTarget): boolean {
  return one?.userId === other.userId && one.channelIds?.join() === other.channelIds?.join()
}
