import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import type { Speaking } from '../speaking.ts'
import { rememberPeople, type Whisper, type WhisperPeople } from './people.ts'

/** The whisper lists, each held by its own key. */
export function createWhisperLists({ service }: Speaking) {
  let lists = new Map<string, Whisper>()

  function peopleOf({
    serverKey = '',
    targetUids,
    targetChannelIds,
    ...ids
  }: WhisperHoldBinding): WhisperPeople {
    const server = { serverKey: serverKey.trim() }
    if (targetUids || targetChannelIds) {
      const [uids, channelIds] = [targetUids ?? [], targetChannelIds ?? []]
      return { ...server, uids, channelIds, strangers: [], client: null }
    }
    // Client ids alone say who it is only on the server where they were found.
    const session = service.servedSession()
    const isHere = whisperServerKey(session?.model.serverInfo) === server.serverKey
    return { ...rememberPeople(isHere ? session : null, ids), ...server }
  }

  function readList(binding: WhisperHoldBinding): Whisper {
    const { id, label = '', targetCount } = binding
    const people = peopleOf(binding)
    const { uids, channelIds, strangers } = people
    return {
      target: { userId: '', nickname: label, label, listId: id },
      people,
      targetCount: targetCount || uids.length + channelIds.length + strangers.length,
    }
  }

  function beginWith(id: string): void {
    const list = lists.get(id)
    if (list) service.beginWhisperHold(list)
    else console.warn(`[whisper] hold ignored — unknown list id ${id}`)
  }

  return {
    /** Answers the keys that are to be watched. */
    configureWhisperHoldBindings(bindings: WhisperHoldBinding[]): { id: string; binding: string }[] {
      const keys = bindings
        .map((list) => ({ ...list, id: list.id.trim(), binding: list.binding.trim() }))
        .filter(({ id, binding }) => id && binding)
      lists = new Map(keys.map((list) => [list.id, readList(list)]))
      const heldId = service.heldWhisperList()
      if (heldId !== undefined && !lists.has(heldId)) service.endWhisperHold()
      return keys.map(({ id, binding }) => ({ id, binding }))
    },

    /** The key of a list went down or up. */
    onWhisperAuxHold(id: string, isHeld: boolean): void {
      // There is one whisper at a time.
      if (isHeld === service.isWhispering()) return
      if (isHeld) beginWith(id)
      // What was begun with a click ends with any of these keys.
      else if ([undefined, id].includes(service.heldWhisperList())) service.endWhisperHold()
    },
  }
}
