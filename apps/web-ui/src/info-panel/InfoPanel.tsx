import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { MusicBotPlayer } from '../music-bots/MusicBotPlayer.tsx'
import { useClientStore } from '../store/client-store.ts'
import { ChannelDetailView } from './ChannelDetailView.tsx'
import { ClientDetailView } from './ClientDetailView.tsx'
import './details-list.css'
import { ServerDetailView } from './ServerDetailView.tsx'
import './info-panel.css'

/** Whom or what people have selected in the channel tree. */
export function InfoPanel() {
  const t = useT()
  // Each begins anew: on another server, the same id is somebody else.
  const selection = useClientStore((state) => `${state.activeConnectionId} ${state.selectedNodeId}`)
  return (
    <section key={selection} className="panel info-panel" aria-label={t('channelVideo.infoTab')}>
      <InfoPanelDetail />
    </section>
  )
}

function InfoPanelDetail() {
  const t = useT()
  const isServerSelected = useClientStore(
    ({ selectedNodeId }) => selectedNodeId === null || selectedNodeId === SERVER_CHAT_ID,
  )
  const bot = useClientStore((state) => state.botInfo)
  const channel = useClientStore((state) => state.channelInfo)
  const user = useClientStore((state) => state.userInfo)
  const server = useClientStore((state) => state.serverInfo)

  if (bot) return <MusicBotPlayer bot={bot} />
  if (channel) return <ChannelDetailView channel={channel} />
  if (user) return <ClientDetailView user={user} />
  if (server && isServerSelected) return <ServerDetailView server={server} />
  return <p className="notice">{t('common.loading')}</p>
}
