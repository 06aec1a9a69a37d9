import { isRecord } from '../settings/kinds.ts'

/** Whose whispers people want to hear of. What is set for a contact goes before all but the last. */
export const INCOMING_RIGHTS = ['contacts-allow', 'contacts-deny', 'deny-all'] as const
type IncomingRights = (typeof INCOMING_RIGHTS)[number]

/** Somebody who has whispered to us. */
export type WhisperHistoryEntry = {
  nickname: string
  /** Who it is, and on which server: client ids are given out again. */
  uniqueId: string
  serverKey: string
  /** Milliseconds since 1970. */
  lastAt: number
}

const MOST_ENTRIES = 40

export function readHistoryEntry(stored: unknown): WhisperHistoryEntry | undefined {
  if (!isRecord(stored)) return undefined
  const { nickname, uniqueId, serverKey, lastAt } = stored
  const isWhole = [nickname, uniqueId, serverKey].every((text) => typeof text === 'string')
  return isWhole && typeof lastAt === 'number' ? (stored as WhisperHistoryEntry) : undefined
}

export function isWhisperAccepted(rights: IncomingRights, allowedByContact: boolean | undefined): boolean {
  if (rights === 'deny-all') return false
  return allowedByContact ?? rights === 'contacts-allow'
}

/** Newest first, each person once. */
export function withWhisper(
  history: readonly WhisperHistoryEntry[],
  whisper: WhisperHistoryEntry,
): WhisperHistoryEntry[] {
  const { uniqueId, serverKey } = whisper
  const others = history.filter((entry) => entry.uniqueId !== uniqueId || entry.serverKey !== serverKey)
  return [whisper, ...others]
}

export const pruneHistory = (
  history: readonly WhisperHistoryEntry[],
  ttlMinutes: number,
  now = Date.now(),
): WhisperHistoryEntry[] =>
  history.filter(({ lastAt }) => now - lastAt <= ttlMinutes * 60_000).slice(0, MOST_ENTRIES)
