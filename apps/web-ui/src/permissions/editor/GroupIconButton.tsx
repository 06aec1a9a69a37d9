import { IconSelectButton } from '../../server-icons/IconSelectButton.tsx'
import { useClientStore } from '../../store/client-store.ts'
import type { UseEditor } from './editor.ts'
import { currentSubject } from './editor-state.ts'
import { subjectOf } from './subjects.ts'

/** The icon of the chosen group. It is one of its permissions. */
export function GroupIconButton({ useEditor }: { useEditor: UseEditor }) {
  const serverUniqueId = useClientStore(({ serverInfo }) => serverInfo?.uniqueId)
  const tab = useEditor((state) => state.tab)
  const groupId = useEditor((state) => (currentSubject(state) ? state.groupId : undefined))
  const iconId = useEditor(({ groups }) => groups?.list.find(({ id }) => id === groupId)?.iconId)
  const isBusy = useEditor((state) => state.isBusy)
  // People may have gone on to another group by the time they pick one.
  const group = subjectOf(tab, { groupId })

  return (
    <IconSelectButton
      iconId={iconId ?? 0}
      serverUniqueId={serverUniqueId}
      isDisabled={isBusy || !group}
      onChange={(picked) =>
        useEditor
          .getState()
          .updatePermission('i_icon_id', 'value', picked ? { value: picked } : { remove: true }, group)
      }
    />
  )
}
