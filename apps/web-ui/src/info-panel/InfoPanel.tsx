import { lazy, Suspense, useEffect, useId } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { MusicBotPlayer } from '../music-bots/MusicBotPlayer.tsx'
import { useClientStore } from '../store/client-store.ts'
import { TabList } from '../tabs/TabList.tsx'
import { useInfoVideoDock } from '../video/info-video-dock.ts'
import { joinable, useWatcherLists, watchersIn } from '../watch-together/watcher-lists.ts'
import { ChannelDetailView } from './ChannelDetailView.tsx'
import { ClientDetailView } from './ClientDetailView.tsx'
import './details-list.css'
import { ServerDetailView } from './ServerDetailView.tsx'
import './info-panel.css'

const PopoutButton = lazy(async () => ({
  default: (await import('../video/popout/PopoutButton.tsx')).PopoutButton,
}))

const WatchTogetherTiles = lazy(async () => ({
  default: (await import('../watch-together/WatchTogetherTiles.tsx')).WatchTogetherTiles,
}))

/** Whom or what people have selected in the channel tree, or what is shared in their channel. */
export function InfoPanel() {
  const t = useT()
  const panelId = useId()
  const setSlot = useInfoVideoDock((dock) => dock.setSlot)
  const setView = useInfoVideoDock((dock) => dock.setView)
  const pictures = useInfoVideoDock((dock) => dock.videoCount)
  const shownId = useClientStore((state) => state.activeConnectionId)
  const films = useWatcherLists((lists) => joinable(watchersIn(lists, shownId)).length)
  const videoCount = pictures + films
  const isVideoShown = useInfoVideoDock(({ view }) => videoCount > 0 && view === 'video')
  // Each begins anew: on another server, the same id is somebody else.
  const selection = useClientStore((state) => `${state.activeConnectionId} ${state.selectedNodeId}`)
  // The next video of somebody else takes nobody's eyes off what they read.
  useEffect(() => {
    if (videoCount === 0) setView('info')
  }, [videoCount, setView])
  return (
    <section className="panel info-panel" aria-label={t('channelVideo.infoTab')}>
      {videoCount > 0 && <ViewTabs panelId={panelId} isVideoShown={isVideoShown} videoCount={videoCount} />}
      <div id={panelId} className="info-views">
        <div className="info-videos" hidden={!isVideoShown}>
          {/* It is always there: cameras of others appear where they can be drawn. */}
          <div ref={setSlot} hidden={pictures === 0} />
          <Suspense>{isVideoShown && films > 0 && <WatchTogetherTiles />}</Suspense>
        </div>
        <div key={selection} className="info-detail" hidden={isVideoShown}>
          <InfoPanelDetail />
        </div>
      </div>
    </section>
  )
}

function ViewTabs({
  panelId,
  isVideoShown,
  videoCount,
}: {
  panelId: string
  isVideoShown: boolean
  videoCount: number
}) {
  const t = useT()
  const setView = useInfoVideoDock((dock) => dock.setView)
  const videoTitle = (
    <>
      <span className="on-air" />
      {t('channelVideo.videoTab')} {videoCount}
    </>
  )
  return (
    <div className="info-tabs">
      <TabList
        panelId={panelId}
        tabs={[
          { id: 'info', title: t('channelVideo.infoTab') },
          { id: 'video', title: videoTitle },
        ]}
        shown={isVideoShown ? 'video' : 'info'}
        onShow={setView}
      />
      <Suspense>
        <PopoutButton />
      </Suspense>
    </div>
  )
}

function InfoPanelDetail() {
  const t = useT()
  // People have details from the first moment. Only those who are selected as one of several have none.
  const isComing = useClientStore(({ selectedNodeId }) => selectedNodeId?.startsWith('ch-'))
  const bot = useClientStore((state) => state.botInfo)
  const channel = useClientStore((state) => state.channelInfo)
  const user = useClientStore((state) => state.userInfo)
  const server = useClientStore((state) => state.serverInfo)

  if (bot) return <MusicBotPlayer bot={bot} />
  if (channel) return <ChannelDetailView channel={channel} />
  if (user) return <ClientDetailView user={user} />
  if (server && !isComing) return <ServerDetailView server={server} />
  return <p className="notice">{t('common.loading')}</p>
}
