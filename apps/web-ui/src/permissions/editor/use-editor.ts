import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { useEffect, useState } from 'react'
import { brondalOn } from '../../bridge/brondal.ts'
import { useShownTab } from '../../store/client-store.ts'
import { readEditorAddress } from './address.ts'
import { createEditor, type UseEditor } from './editor.ts'
import { groupTargetForTab } from './subjects.ts'

/** The editor of this window. It follows what changes on the server, also while people are elsewhere. */
export function useEditorOfWindow(): UseEditor {
  const { ask, connectionId } = useShownTab()
  const [useEditor] = useState(() => createEditor(ask, readEditorAddress()))

  useEffect(() => {
    const editor = useEditor.getState()
    const closing = new AbortController()
    let lastState: ConnectionState = 'connected'
    editor.enterTab(editor.tab)
    window.addEventListener('focus', () => editor.loadGroups('server'), { signal: closing.signal })
    const subscriptions = [
      brondalOn('permissions.groupsChanged', ({ connectionId: id, target, reason, groupId }) => {
        if (id !== connectionId || target !== groupTargetForTab(useEditor.getState().tab)) return
        if (reason === 'create' || reason === 'copy' || reason === 'rename') editor.chooseNew(groupId)
        editor.loadGroups('session')
      }),
      brondalOn('connection.stateChanged', ({ connectionId: id, state }) => {
        if (id !== connectionId) return
        // A line that only pauses is connected before and after.
        if (state === 'connected' && lastState !== 'connected') editor.refresh()
        lastState = state
      }),
    ]
    return () => {
      closing.abort()
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [useEditor, connectionId])

  return useEditor
}
