import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { contactAllowsWhisper } from '../contacts/contacts.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { treeClientNickname, treeClientUniqueId } from '../store/walk-tree.ts'
import { isWhisperAccepted, pruneHistory, type WhisperHistoryEntry, withWhisper } from './incoming.ts'

export const loadWhisperHistory = (): WhisperHistoryEntry[] =>
  pruneHistory(
    readSetting('brondal.whisperHistory'),
    readSetting('brondal.settings.whisper.historyTtlMinutes'),
  )

/** Somebody has begun to whisper to us. Answers whether people want to hear of it; the voice is heard all the same. */
export function recordIncomingWhisper(client: TreeNode, serverKey: string): boolean {
  const uniqueId = treeClientUniqueId(client) ?? ''
  const rights = readSetting('brondal.settings.whisper.incomingRights')
  if (!isWhisperAccepted(rights, contactAllowsWhisper(uniqueId))) return false
  const whisper = { nickname: treeClientNickname(client), uniqueId, serverKey, lastAt: Date.now() }
  writeSetting('brondal.whisperHistory', withWhisper(loadWhisperHistory(), whisper))
  return true
}
