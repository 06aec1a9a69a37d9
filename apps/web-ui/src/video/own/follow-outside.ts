import type { LocalBroadcastEnded } from '@brondal/shared/video/records.ts'
import { brondalOn } from '../../bridge/brondal.ts'
import { t } from '../../i18n/language.ts'
import type { ClientStore } from '../../store/all-subjects.ts'
import { useClientStore } from '../../store/client-store.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { findBroadcast, runningBroadcasts, showError, useOwnBroadcasts } from './broadcasts.ts'
import { showInDock } from './dock-record.ts'
import { interrupt, republishAfterTransportFailure, resume, watchSleep } from './recovery.ts'
import { syncBitratesAnew } from './server-rates.ts'
import { dropAll, stopBroadcast } from './stop.ts'

let isFollowing = false

/** Hears what server and connection do to own broadcasts, for as long as there are any. */
export function followOutside(): void {
  if (isFollowing) return
  isFollowing = true
  const isOfOwner = ({ connectionId }: { connectionId: string }) =>
    connectionId === runningBroadcasts()[0]?.connectionId
  let hasLeftChannel = false

  const subscriptions = [
    watchSleep(),
    useClientStore.subscribe(followServer),
    useClientStore.subscribe(showInDock),
    useOwnBroadcasts.subscribe(showInDock),
    rtcSession.onTransportFailure(({ connectionId }) => void republishAfterTransportFailure(connectionId)),
    brondalOn('media.broadcasterReturned', (event) => {
      if (isOfOwner(event)) void resume(event.isSamePlace)
    }),
    brondalOn('media.ownBroadcastEnded', (event) => {
      if (isOfOwner(event)) endWithReason(event)
    }),
    brondalOn('connection.ownStreamViewersChanged', (event) => {
      if (isOfOwner(event)) useOwnBroadcasts.setState({ viewers: event.viewers })
    }),
    // In the next channel, the list fills again. The server takes own broadcasts along a moment after the others.
    brondalOn('media.broadcastsChanged', async (event) => {
      if (!isOfOwner(event)) return
      if (event.broadcasts.length === 0) hasLeftChannel = true
      else if (hasLeftChannel) hasLeftChannel = !(await syncBitratesAnew(event.connectionId))
    }),
    useOwnBroadcasts.subscribe(({ running }) => {
      if (running.length > 0) return
      isFollowing = false
      for (const unsubscribe of subscriptions) unsubscribe()
    }),
  ]
}

function endWithReason({ mode, reason }: LocalBroadcastEnded): void {
  const broadcast = findBroadcast(mode)
  if (!broadcast) return
  const label = t(mode === 'screen' ? 'screenShare.screenLabel' : 'screenShare.cameraLabel')
  showError(t(`screenShare.ended.${reason}`, { mode: label }))
  stopBroadcast(broadcast)
}

/** A lost line may come back. People know why they have disconnected, and of anything else they hear here. */
function followServer({ connections }: ClientStore): void {
  const running = runningBroadcasts()
  const tab = connections.find(({ id }) => id === running[0]?.connectionId)
  if (running.length === 0 || tab?.state === 'connected') return
  const isInterrupted = running.every((broadcast) => broadcast.isInterrupted)
  if (tab?.state === 'reconnecting') {
    if (!isInterrupted) interrupt()
    return
  }
  dropAll()
  if (tab && (isInterrupted || tab.state === 'error')) showError(t('screenShare.error.transportFailed'))
}
