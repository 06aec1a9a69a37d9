import { useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { useShownTab } from '../../store/client-store.ts'
import { confirmOnActiveTab } from '../../text-input/tab-prompt.ts'
import { CopyPermissionsDialog } from './CopyPermissionsDialog.tsx'
import type { UseEditor } from './editor.ts'
import { isLoadingGroups } from './editor-state.ts'
import { groupTargetForTab } from './subjects.ts'

/** What can be done with the groups as a whole. */
export function GroupButtons({ useEditor }: { useEditor: UseEditor }) {
  const t = useT()
  const { ask } = useShownTab()
  const target = useEditor(({ tab }) => groupTargetForTab(tab))!
  const list = useEditor((state) => (isLoadingGroups(state) ? undefined : state.groups?.list)) ?? []
  const groupId = useEditor((state) => state.groupId)
  const group = list.find(({ id }) => id === groupId)
  const isBusy = useEditor((state) => state.isBusy)
  const [isCopying, setCopying] = useState(false)
  const { act, loadGroups } = useEditor.getState()

  async function remove(groupId: number, name: string) {
    const question = t('permissions.deleteGroupConfirm', { name })
    if (!(await confirmOnActiveTab({ question, act: t('common.delete') }))) return
    await act(async () => {
      await ask('permissions.deleteGroup', { target, groupId })
      await loadGroups('session')
    })
  }

  const button = (icon: string, title: string, isOffered: boolean, onClick: () => unknown) => (
    <button
      type="button"
      className="quiet"
      title={title}
      aria-label={title}
      disabled={!isOffered}
      // Disabled, it would lose the keyboard, which people expect here when the window that it opens has closed.
      aria-disabled={isBusy}
      onClick={() => isBusy || onClick()}
    >
      <SpriteIcon id={icon} />
    </button>
  )

  return (
    <div className="group-buttons">
      {button('client-group_add', t('permissions.addGroupTitle'), true, () =>
        act(() => ask('app.openPermissionGroupCreateWindow', { target })),
      )}
      {button('client-group_rename', t('permissions.renameGroupTitle'), !!group, () =>
        act(() =>
          ask('app.openPermissionGroupRenameWindow', { target, groupId: group!.id, name: group!.name }),
        ),
      )}
      {button(
        'client-group_permission_copy',
        t('permissions.copyPermissionsTitle'),
        !!group && list.length > 1,
        () => setCopying(true),
      )}
      {button('client-group_delete', t('permissions.deleteGroupTitle'), !!group, () =>
        remove(group!.id, group!.name),
      )}
      {isCopying && group && (
        <CopyPermissionsDialog
          source={group}
          others={list.filter((other) => other !== group)}
          onCopy={(targetGroupId) =>
            ask('permissions.copyValues', { target, sourceGroupId: group.id, targetGroupId })
          }
          onClose={() => setCopying(false)}
        />
      )}
    </div>
  )
}
