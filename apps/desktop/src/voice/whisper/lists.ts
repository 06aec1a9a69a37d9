import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { keptBeside } from '../../application/kept.ts'
import { rememberPeople } from '../audience.ts'
import { servedSession } from '../served-tab.ts'
import type { Voice, Whisper, WhisperPeople } from '../voice.ts'
import { beginWhisperHold, endWhisperHold } from './hold.ts'

/** The whisper lists, each held by its own key, and with a whisper for every server on which it has people. */
const listsOf = keptBeside((_: Voice) => ({ byId: new Map<string, Whisper[]>() }))

/** Answers the keys that are to be watched. */
export function configureWhisperHoldBindings(
  voice: Voice,
  bindings: WhisperHoldBinding[],
): { id: string; binding: string }[] {
  const keys = bindings
    .map((list) => ({ ...list, id: list.id.trim(), binding: list.binding.trim() }))
    .filter(({ id, binding }) => id && binding)
  listsOf(voice).byId = Map.groupBy(
    keys.map((list) => readList(voice, list)),
    ({ target }) => target.listId!,
  )
  const bindingOf = new Map(keys.map(({ id, binding }) => [id, binding]))
  return [...bindingOf].map(([id, binding]) => ({ id, binding }))
}

/** The key of a list went down or up. The one pressed last counts, and when it is let go, the one before. */
export function onWhisperAuxHold(voice: Voice, id: string, isHeld: boolean): void {
  if (isHeld) beginWith(voice, id)
  else endWhisperHold(voice, id)
}

function beginWith(voice: Voice, id: string): void {
  const list = listsOf(voice).byId.get(id)
  const whisper = list?.find(({ people }) => people.serverKey === serverKeyHere(voice)) ?? list?.[0]
  if (whisper) beginWhisperHold(voice, whisper, id)
  else console.warn(`[whisper] hold ignored — unknown list id ${id}`)
}

function readList(voice: Voice, binding: WhisperHoldBinding): Whisper {
  const { id, label = '', targetCount } = binding
  const people = peopleOf(voice, binding)
  const { uids, channelIds, strangers } = people
  return {
    target: { userId: '', nickname: label, label, listId: id },
    people,
    targetCount: targetCount || uids.length + channelIds.length + strangers.length,
  }
}

function peopleOf(
  voice: Voice,
  { serverKey = '', targetUids, targetChannelIds, ...ids }: WhisperHoldBinding,
): WhisperPeople {
  const server = { serverKey: serverKey.trim() }
  if (targetUids || targetChannelIds) {
    const [uids, channelIds] = [targetUids ?? [], targetChannelIds ?? []]
    return { ...server, uids, channelIds, strangers: [], client: null }
  }
  // Client ids alone say who it is only on the server where they were found.
  const isHere = serverKeyHere(voice) === server.serverKey
  return { ...rememberPeople(isHere ? servedSession(voice) : null, ids), ...server }
}

const serverKeyHere = (voice: Voice) => whisperServerKey(servedSession(voice)?.model.serverInfo)
