import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ConnectionProgress } from '../connect/ConnectionProgress.tsx'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { UiToast } from '../dialogs/UiToast.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { BelowServerBanner } from '../info-panel/ServerBanner.tsx'
import { connectionText } from '../status-bar/status-text.ts'
import { useClientStore } from '../store/client-store.ts'
import { ChannelTreePanel } from './ChannelTreePanel.tsx'
import './channel-tree-window.css'

/** The channel tree in a window of its own. It shows the active server tab, as the main window does. */
export function ChannelTreeWindow() {
  const t = useT()
  const [isReady, setReady] = useState(false)

  useEffect(() => {
    const bootstrap = useClientStore.getState().bootstrap()
    // What could be read is shown, too.
    bootstrap.catch(() => {}).then(() => setReady(true))
  }, [])

  if (!isReady) return <p className="notice">{t('channelTree.loading')}</p>
  return (
    <main className="channel-tree-window">
      <header>
        <div>
          <h1>{t('channelTree.title')}</h1>
          <p>{t('channelTree.subtitle')}</p>
        </div>
        <HeaderButton
          icon="client-minimize_button"
          title={t('channelTree.collapseMain')}
          onClick={() => brondalInvoke('app.hideMainWindow')}
        />
        <HeaderButton
          icon="client-channel_popin"
          title={t('channelTree.dockIn')}
          onClick={() => brondalInvoke('app.closeChannelTreeWindow')}
        />
      </header>
      <TreeOrState />
      <UiToast />
    </main>
  )
}

function TreeOrState() {
  const t = useT()
  const hasTree = useClientStore(({ tree }) => tree.length > 0)
  useFirstFocus('[role="tree"]', hasTree)
  const status = useClientStore((state) => connectionText(state, t))
  const isComing = useClientStore(({ connectionState }) =>
    ['connecting', 'reconnecting'].includes(connectionState),
  )
  if (hasTree)
    return (
      <BelowServerBanner>
        <ChannelTreePanel variant="window" />
      </BelowServerBanner>
    )
  return isComing ? <ConnectionProgress /> : <p className="notice panel">{status}</p>
}

function HeaderButton(button: { icon: string; title: string; onClick(): Promise<unknown> }) {
  const { icon, title, onClick } = button
  return (
    <button
      type="button"
      className="quiet"
      title={title}
      aria-label={title}
      onClick={() => onClick().catch(() => {})}
    >
      <SpriteIcon id={icon} />
    </button>
  )
}
