/*
 * Draws toolbar buttons for screen, camera and watching together, each only where the call behind
 * it is served. The rights are read once and handed down, while each share button takes the
 * connection and the running broadcasts from their stores. From these it derives its title,
 * whether it can be pressed, and whether a press opens the picker or stops the broadcast.
 */
import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { isServed } from '../../bridge/brondal.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { choose } from '../../menus/menu.ts'
import { useClientStore } from '../../store/client-store.ts'
import { ToolbarIconButton } from '../../toolbar/ToolbarIconButton.tsx'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { findBroadcast, useOwnBroadcasts } from './broadcasts.ts'
import { useVideoPermissions } from './use-video-permissions.ts'

const BUTTONS = {
  screen: { icon: 'client-share_screen', needs: 'media.listSources' },
  camera: { icon: 'client-video_muted', needs: 'media.startCamera' },
} as const

/** Begin and end own broadcasts, and watch videos with others. They stand in the toolbar. */
export function ShareButtons() {
  const permissions = useVideoPermissions()
  const modes = (['screen', 'camera'] as const).filter((mode) => isServed(BUTTONS[mode].needs))
  return (
    <>
      {modes.map((mode) => (
        <ShareButton key={mode} mode={mode} isAllowed={permissions[mode]} />
      ))}
      {isServed('media.searchVideos') && <WatchTogetherButton />}
    </>
  )
}

function WatchTogetherButton() {
  const t = useT()
  // The function stays the same while the dock changes, so this button is not redrawn for it.
  const request = useInfoVideoDock((dock) => dock.requestWatchTogether)
  return (
    <>
      <hr />
      <ToolbarIconButton icon="client-w2g" title={t('watchTogether.title')} onClick={() => choose(request)} />
    </>
  )
}

function ShareButton({ mode, isAllowed }: { mode: VideoBroadcastMode; isAllowed: boolean }) {
  const t = useT()
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const shownId = useClientStore((state) => state.activeConnectionId)
  // This looks at both kinds: while the camera is not live yet, the screen button is disabled as
  // well.
  const isStarting = useOwnBroadcasts(({ running }) => running.some(({ isLive }) => !isLive))
  // Only the own kind counts here: a change under way on the screen leaves the camera button
  // usable.
  const isSwitching = useOwnBroadcasts(({ running }) => Boolean(findBroadcast(mode, running)?.change))
  // While people look at another server, they can begin there instead.
  const isSharing = useOwnBroadcasts(({ running }) => {
    const broadcast = findBroadcast(mode, running)
    return broadcast?.isLive === true && broadcast.connectionId === shownId
  })

  async function press() {
    if (!isSharing) return useClientStore.getState().openDialog('videoPicker', { mode })
    const { stopMode } = await import('./stop.ts')
    stopMode(mode)
  }

  // Sharing is asked first, so people who lose the right while they are live still read how to
  // stop. Without sharing or the right, the screen button gets `screenShare.screenNoPermission`. A
  // missing connection disables the button but does not change this text.
  const does = isSharing ? 'Stop' : isAllowed ? 'Start' : 'NoPermission'
  return (
    <ToolbarIconButton
      icon={BUTTONS[mode].icon}
      title={t(`screenShare.${mode}${does}`)}
      active={isSharing}
      // Whoever is seen can always end that.
      disabled={isStarting || isSwitching || !(isSharing || (isConnected && isAllowed))}
      onClick={() => choose(press)}
    />
  )
}
