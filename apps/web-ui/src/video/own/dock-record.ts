import { shallow } from 'zustand/shallow'
import { useClientStore } from '../../store/client-store.ts'
import { type OwnBroadcast, useInfoVideoDock } from '../info-video-dock.ts'
import { findBroadcast, useOwnBroadcasts } from './broadcasts.ts'
import { toggleScreenSound } from './screen-sound.ts'
import { stopMode } from './stop.ts'

const ACTIONS = {
  toggleScreenAudio: () => void toggleScreenSound(),
  changeScreen: () => useClientStore.getState().openDialog('videoPicker', { mode: 'screen' }),
  stopScreen: () => stopMode('screen'),
  changeCamera: () => useClientStore.getState().openDialog('videoPicker', { mode: 'camera' }),
  stopCamera: () => stopMode('camera'),
}

/** Lets the info panel draw own broadcasts while people look at the server that they go to. */
export function showInDock(): void {
  const dock = useInfoVideoDock.getState()
  const own = ownBroadcast()
  if (!shallow(own, dock.own)) dock.setOwn(own)
}

function ownBroadcast(): OwnBroadcast | null {
  const { running, viewers } = useOwnBroadcasts.getState()
  const { activeConnectionId } = useClientStore.getState()
  const shown = running.filter(({ isLive, connectionId }) => isLive && connectionId === activeConnectionId)
  if (shown.length === 0) return null
  const screen = findBroadcast('screen', shown)
  return {
    screenStream: screen?.source?.stream ?? null,
    cameraStream: findBroadcast('camera', shown)?.source?.stream ?? null,
    isSwitchingScreen: Boolean(screen?.change),
    isScreenAudioLive: Boolean(screen?.audioSsrc),
    viewers,
    ...ACTIONS,
  }
}
