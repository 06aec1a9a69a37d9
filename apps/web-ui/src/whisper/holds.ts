import { normalizeBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import type { StoredWhisperList } from './lists.ts'
import { usableTargets } from './targets.ts'

/**
 * The lists that have a key, as the main process wants to know them: each once for every server on which it has people.
 * Only the main process knows where they speak.
 */
export function buildHolds(lists: readonly StoredWhisperList[]): WhisperHoldBinding[] {
  return lists.flatMap(({ id, name, hotkey, targets }) => {
    const binding = normalizeBinding(hotkey)
    if (!binding) return []
    const servers = Map.groupBy(usableTargets(targets), ({ serverKey = '' }) => serverKey)
    if (servers.size === 0) servers.set('', [])
    return [...servers].map(([serverKey, people]) => ({
      id,
      binding,
      targetUids: people.flatMap(({ uid }) => uid ?? []),
      targetChannelIds: people.flatMap(({ channelId }) => channelId ?? []),
      targetCount: targets.length,
      label: name,
      serverKey,
    }))
  })
}
