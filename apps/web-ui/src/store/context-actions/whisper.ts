import type { WhisperTarget } from '@brondal/shared/records/chat.ts'
import { brondalInvoke } from '../../bridge/brondal.ts'
import {
  isOwnClient,
  parseClientNumericId,
  positiveInteger,
  treeClientNickname,
} from '../../channel-tree/walk.ts'
import { stopWhisper } from '../voice.ts'
import { type ActionCall, type ContextAction, NotAvailable } from './action.ts'

/** Chosen a second time, the same entry ends the whisper. */
export const whisperActions: Record<string, ContextAction> = {
  'channel.whisper': { needs: 'voice.setWhisperTarget', run: whisperToChannel },
  'user.whisper': { needs: 'voice.setWhisperTarget', run: whisperToClient },
}

async function whisperToChannel(call: ActionCall) {
  const { id, name } = call.node
  const channelId = positiveInteger(id.replace(/^ch-/, ''))
  if (!channelId) throw new NotAvailable('Channel anflüstern')
  const target = { userId: '', nickname: name, clientIds: [], channelIds: [channelId], label: name }
  await toggle(call, target, { to: `Channel-Whisper an ${name}`, entry: 'Channel anflüstern' })
}

async function whisperToClient(call: ActionCall) {
  if (isOwnClient(call.node)) return
  const clientId = parseClientNumericId(call.node.id)
  if (!clientId) throw new NotAvailable('Anflüstern')
  const nickname = treeClientNickname(call.node)
  const target = { userId: call.node.id, nickname, clientIds: [clientId], channelIds: [], label: nickname }
  await toggle(call, target, { to: `Whisper an ${nickname}`, entry: 'Anflüstern' })
}

async function toggle(
  { get, set, onThisTab }: ActionCall,
  target: WhisperTarget,
  text: { to: string; entry: string },
) {
  const { whisperTarget, whisperHeld } = get().voiceState
  if (whisperHeld && isSameTarget(whisperTarget, target)) {
    await stopWhisper(set)
    return get().pushLocalEvent(`${text.to} beendet`)
  }
  await onThisTab(brondalInvoke('voice.setWhisperTarget', target))
  await brondalInvoke('voice.setWhisperHeld', true)
  set(({ voiceState }) => ({ voiceState: { ...voiceState, whisperTarget: target, whisperHeld: true } }))
  get().pushLocalEvent(`${text.to} aktiv — erneut „${text.entry}“ zum Beenden`)
}

function isSameTarget(one: WhisperTarget | undefined, other: WhisperTarget): boolean {
  return one?.userId === other.userId && one.channelIds?.join() === other.channelIds?.join()
}
