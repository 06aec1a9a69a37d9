import { type KeyboardEvent, useState } from 'react'
import { ModalDialog } from '../../dialogs/ModalDialog.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useShownTab } from '../../store/client-store.ts'
import type { DialogProps } from '../../store/subject.ts'
import { TabbedPanel } from '../../tabs/TabbedPanel.tsx'
import { BotSettingsTab } from './BotSettingsTab.tsx'
import './manage.css'
import { PlaylistLibraryTab } from './PlaylistLibraryTab.tsx'
import { PowersView } from './PowersView.tsx'
import { powersOfBot } from './powers.ts'

/** The bot that a dialog is about, by its id in the channel tree. */
export type BotTarget = { id: string; name: string }

type Tab = 'settings' | 'permissions' | 'playlists'

/** What a music bot does, who may tell it to, and all playlists of its server. Each change applies at once. */
export function ManageBotDialog({ target, onClose }: DialogProps<BotTarget>) {
  const t = useT()
  const { ask } = useShownTab()
  const [shown, setShown] = useState<Tab>('settings')
  const [powers] = useState(() => powersOfBot(ask, target.id))
  return (
    <ModalDialog
      title={t('duradAro.manageTitle')}
      icon="client-music"
      width={760}
      // Enter in a field is about this field.
      onConfirm={() => false}
      onClose={onClose}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it hears of the fields in it. */}
      <div className="manage-bot" onKeyDown={leaveField}>
        <TabbedPanel<Tab>
          tabs={[
            { id: 'settings', title: t('duradAro.settingsTab') },
            { id: 'permissions', title: t('duradAro.permissionsTab') },
            { id: 'playlists', title: t('duradAro.playlistsTab') },
          ]}
          shown={shown}
          onShow={setShown}
        >
          {shown === 'settings' && <BotSettingsTab bot={target} />}
          {shown === 'permissions' && <PowersView powers={powers} />}
          {shown === 'playlists' && <PlaylistLibraryTab />}
        </TabbedPanel>
      </div>
    </ModalDialog>
  )
}

/** What was typed counts when its field is left. */
function leaveField({ key, target }: KeyboardEvent) {
  if (key === 'Enter' && target instanceof HTMLInputElement) target.blur()
}
