/*
 * Defines the stored shape of whisper lists and their targets, and brings whatever the storage
 * holds into that shape. subject.ts registers readWhisperList as the reader of the stored lists,
 * and each target in them goes through normalizeStoredTarget. What cannot be identified is kept
 * and marked with needsReadd, so its label can still be shown. The helpers for ids are shared with
 * targets.ts, which makes new targets from rows of the tree.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { isRecord, type Stored, withDefaults } from '../settings/kinds.ts'
import { positiveInteger, treeClientUniqueId } from '../store/walk-tree.ts'

/** People and channels that hear us while a key is held. */
export type StoredWhisperList = {
  id: string
  name: string
  hotkey: HotkeyBinding
  replyHotkey: HotkeyBinding
  targetMode: 'clients-channels' | 'groups'
  targets: StoredWhisperTarget[]
  synced: boolean
}

/** Named by what lasts: a client's unique id or a channel's id, each on its own server. */
export type StoredWhisperTarget = {
  id: string
  kind: 'client' | 'channel'
  label: string
  uid?: string
  channelId?: number
  serverKey?: string
  includeSubchannels?: true
  /** It does not say enough to find anybody, and never reaches anybody. */
  needsReadd?: true
}

export function createEmptyWhisperList(name = 'Neue Whisperliste'): StoredWhisperList {
  return {
    id: `wl-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`,
    name,
    hotkey: '',
    replyHotkey: '',
    targetMode: 'clients-channels',
    targets: [],
    synced: false,
  }
}

/**
 * Only a value that is no record is refused. A record with missing fields is filled up from an
 * empty list, which also gives it a fresh id if it has none.
 */
export function readWhisperList(stored: unknown): StoredWhisperList | undefined {
  if (!isRecord(stored)) return undefined
  const { targets, targetMode } = stored
  // The later fields have to follow the spread, as they replace what was stored: an unknown
  // targetMode such as 'x' becomes 'clients-channels', and synced starts as false.
  return {
    ...withDefaults(stored, createEmptyWhisperList()),
    targets: Array.isArray(targets) ? targets.map((target) => normalizeStoredTarget(Object(target))) : [],
    targetMode: targetMode === 'groups' ? 'groups' : 'clients-channels',
    synced: false,
  }
}

/** Earlier versions stored client ids, which belong to somebody else by now: those are dropped. */
function normalizeStoredTarget(target: Stored): StoredWhisperTarget {
  const kind = kindOf(target)
  const serverKey = textOf(target.serverKey)
  const uid = kind === 'client' ? textOf(target.uid) : ''
  const channelId = kind === 'channel' ? parsePositiveInt(target.channelId) : undefined
  // The server and an identity are needed together: a uid without a serverKey counts as not found,
  // and then neither of them is kept.
  const isFound = serverKey !== '' && (uid !== '' || channelId !== undefined)
  const id = String(target.id ?? '')
  return {
    id,
    kind,
    label: String(target.label ?? id),
    ...(isFound && { ...(uid ? { uid } : { channelId }), serverKey }),
    ...(target.includeSubchannels ? { includeSubchannels: true } : {}),
    ...(isFound ? {} : { needsReadd: true }),
  }
}

export function whisperTargetId(
  kind: StoredWhisperTarget['kind'],
  serverKey: string,
  identity: string | number,
): string {
  return `${kind}:${serverKey}:${identity}`
}

export function treeNodeChannelId({ id, meta }: TreeNode): number | undefined {
  // The id in meta goes first. Otherwise the prefix is cut from the row's id, so 'ch-12' and
  // 'c-12' both give 12.
  return parsePositiveInt(meta?.cid) ?? parsePositiveInt(id.replace(/^ch?-/, ''))
}

export const treeNodeClientUid = treeClientUniqueId

const parsePositiveInt = (value: unknown): number | undefined => positiveInteger(value) ?? undefined

function kindOf({ kind, id, channelId }: Stored): StoredWhisperTarget['kind'] {
  // A kind that is named outright wins over the prefix of the id, and that wins over the mere
  // presence of a channelId.
  const named = String(kind ?? '').toLowerCase()
  if (named === 'channel' || named === 'client') return named
  if (/^ch?-/.test(String(id))) return 'channel'
  if (/^[ub]-/.test(String(id))) return 'client'
  return channelId === undefined ? 'client' : 'channel'
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
