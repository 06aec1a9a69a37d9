import { useState } from 'react'
import { useEscape } from '../../dialogs/escape.ts'
import { useFirstFocus } from '../../dialogs/first-focus.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { WindowTitle } from '../../page/WindowTitle.tsx'
import { ChannelList } from './ChannelList.tsx'
import { ClientForm } from './ClientForm.tsx'
import { EditorTabs } from './EditorTabs.tsx'
import { isGone } from './editor-state.ts'
import { GroupIconButton } from './GroupIconButton.tsx'
import { GroupList } from './GroupList.tsx'
import { Members } from './Members.tsx'
import './permission-editor.css'
import { groupTargetForTab, hasChannels, hasClient, TABS } from './subjects.ts'
import { useEditorOfWindow } from './use-editor.ts'
import { Values } from './Values.tsx'

/** Says who may do what on a server: on the left the groups, channels and people, on the right their permissions. */
export function PermissionEditorDialog() {
  const t = useT()
  const useEditor = useEditorOfWindow()
  const tab = useEditor((state) => state.tab)
  const groupId = useEditor((state) =>
    state.tab === 'groups-server' && !isGone(state) ? state.groupId : undefined,
  )
  const isBusy = useEditor((state) => state.isBusy)
  const [areMembersShown, setMembersShown] = useState(false)
  useFirstFocus('.subjects :is(input, [role="grid"])')
  useEscape(() => window.close())
  const title = t(TABS.find(({ id }) => id === tab)!.label)

  return (
    <main className="permission-editor">
      <WindowTitle>{t('permissions.windowTitle')}</WindowTitle>
      <EditorTabs tab={tab} onEnter={useEditor.getState().enterTab} />
      <section className="subjects">
        {groupTargetForTab(tab) && <GroupList useEditor={useEditor} title={title} />}
        {hasClient(tab) && <ClientForm useEditor={useEditor} />}
        {hasChannels(tab) && <ChannelList useEditor={useEditor} title={title} />}
        {areMembersShown && groupId && <Members key={groupId} useEditor={useEditor} groupId={groupId} />}
      </section>
      <Values
        useEditor={useEditor}
        tools={
          groupTargetForTab(tab) && (
            <>
              <GroupIconButton useEditor={useEditor} />
              <button
                type="button"
                aria-pressed={areMembersShown}
                disabled={isBusy || tab !== 'groups-server'}
                onClick={() => setMembersShown(!areMembersShown)}
              >
                {t(areMembersShown ? 'permissions.hideClients' : 'permissions.showClients')}
              </button>
            </>
          )
        }
      />
    </main>
  )
}
