import { join } from 'node:path'
import type { SpatialPose, SpatialState, SpatialStateUpdate } from '@brondal/shared/spatial-voice/records.ts'
import { keptForApplication } from '../application/kept.ts'
import type { ServerTabs } from '../session/server-tabs.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from '../voice/app-voice.ts'
import type { AppVoice } from '../voice/service.ts'
import { broadcast } from '../windows/broadcast.ts'
import { createGrid } from './grid.ts'
import type { ListenerPose } from './place.ts'
import { createPoses } from './poses.ts'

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

type SpatialVoice = SpatialVoiceForPlugins & {
  /** What people do in the dialog. */
  update(changes: SpatialStateUpdate): SpatialState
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

export const spatialVoiceOf = keptForApplication((application: AppServices) => {
  const { connection, settingsFolder } = application
  const spatial: SpatialVoice = createSpatialVoice({
    connection,
    voice: voiceOf(application),
    path: join(settingsFolder, 'spatial-3d.json'),
    changed: () => broadcast('voice.spatialStateChanged', spatial.getState()),
  })
  return spatial
})

/** Where people stand, and how they are heard by that. Only plugins switch it on. */
export function createSpatialVoice(needs: SpatialNeeds): SpatialVoice {
  const poses = createPoses(needs)
  const grid = createGrid(needs, poses)

  function getState(): SpatialState {
    const enabled = poses.isOn()
    return {
      enabled,
      source: enabled ? 'plugin' : 'none',
      listener: poses.listener(),
      clients: grid.entries(),
      pluginLocked: poses.isLocked(),
    }
  }
  function reset(): void {
    poses.reset()
    grid.clear()
  }

  return {
    ...poses,
    getState,
    reset,
    update(changes) {
      if (changes.reset) reset()
      if (changes.enabled !== undefined) poses.setEnabled(changes.enabled)
      grid.change(changes)
      return getState()
    },
  }
}
