import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import type { Speaking } from '../speaking.ts'
import { rememberPeople, type Whisper, type WhisperPeople } from './people.ts'

/** The whisper lists, each held by its own key. */
export function createWhisperLists({ service }: Speaking) {
  /** Each with a whisper for every server on which it has people. */
  let lists = new Map<string, Whisper[]>()
  const serverKeyHere = () => whisperServerKey(service.servedSession()?.model.serverInfo)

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
    const isHere = serverKeyHere() === server.serverKey
    return { ...rememberPeople(isHere ? service.servedSession() : null, ids), ...server }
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
    const whisper = list?.find(({ people }) => people.serverKey === serverKeyHere()) ?? list?.[0]
    if (whisper) service.beginWhisperHold(whisper, id)
    else console.warn(`[whisper] hold ignored — unknown list id ${id}`)
  }

  return {
    /** Answers the keys that are to be watched. */
    configureWhisperHoldBindings(bindings: WhisperHoldBinding[]): { id: string; binding: string }[] {
      const keys = bindings
        .map((list) => ({ ...list, id: list.id.trim(), binding: list.binding.trim() }))
        .filter(({ id, binding }) => id && binding)
      const before = lists
      lists = Map.groupBy(keys.map(readList), ({ target }) => target.listId!)
      for (const id of before.keys()) if (!lists.has(id)) service.endWhisperHold(id)
      const bindingOf = new Map(keys.map(({ id, binding }) => [id, binding]))
      return [...bindingOf].map(([id, binding]) => ({ id, binding }))
    },

    /** The key of a list went down or up. The one pressed last counts, and when it is let go, the one before. */
    onWhisperAuxHold(id: string, isHeld: boolean): void {
      if (isHeld) beginWith(id)
      else service.endWhisperHold(id)
    },
  }
}
