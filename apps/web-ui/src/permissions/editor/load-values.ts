import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { StoreApi } from 'zustand'
import type { AskTab } from '../../bridge/brondal.ts'
import { currentSubject, type EditorState } from './editor-state.ts'
import { subjectKey } from './subjects.ts'

/** People go through groups faster than servers answer: one question stands at a time, and the next is the latest. */
export function loadValuesOfChosen(
  { getState, setState, subscribe }: StoreApi<EditorState>,
  ask: AskTab,
): void {
  let isAsking = false

  async function load() {
    if (isAsking) return
    isAsking = true
    for (let subject = missing(); subject; subject = missing()) {
      const of = subjectKey(subject)
      const { values: before } = getState()
      // Whoever wants them anew meanwhile has changed something: the answer may be older than that.
      const isWanted = () => subjectKey(currentSubject(getState())) === of && getState().values === before
      try {
        const list = await ask('permissions.listValues', subject)
        const entries = new Map(list.map((entry) => [entry.name, entry]))
        if (isWanted()) setState({ values: { of, entries } })
      } catch (error) {
        if (isWanted()) setState({ values: { of }, error: errorText(error) })
      }
    }
    isAsking = false
  }

  function missing() {
    const subject = currentSubject(getState())
    return getState().values?.of === subjectKey(subject) ? undefined : subject
  }

  subscribe(load)
}
