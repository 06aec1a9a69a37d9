import type { SpatialPose, SpatialState } from '@brondal/shared/spatial-voice/records.ts'
import type { ServerTabs } from '../session/server-tabs.ts'
import type { AppVoice } from '../voice/service.ts'
import type { ListenerPose } from './place.ts'

/**
 * What plugins can do, by way of their bridge. The people are those of the tab that is heard. The pages learn of the
 * state from here: nobody else has to send it.
 */
export type SpatialVoiceForPlugins = {
  getState(): SpatialState
  /** Locked, places decide how everybody is heard, and whoever has none is silent. Unlocked, it ends for all plugins. */
  setPluginLocked(locked: boolean, owner?: string): void
  /** For a plugin that has ended. Whether nobody else holds the lock, so that it is off now. */
  releasePluginLock(pluginId: string, reason: 'stopped' | 'crashed'): boolean
  setEnabled(enabled: boolean): void
  setListenerPose(pose: ListenerPose): void
  setClientPose(clientId: number, pose: SpatialPose): void
  clearClientPose(clientId: number): void
  reset(): void
}

export type SpatialNeeds = {
  connection: ServerTabs
  voice: Pick<
    AppVoice,
    'followPlaces' | 'placesChanged' | 'onOptionsChanged' | 'servedSession' | 'getPersistedAudioPreferences'
  >
  /** The file of what people have placed. */
  path: string
  /** It was switched on or off. */
  changed(): void
}
