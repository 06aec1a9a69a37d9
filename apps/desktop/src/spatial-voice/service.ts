/*
 * Joins the poses set by plugins and the grid edited by people into one service. Both get the same
 * needs, and the grid also reads the poses, so they are created first. The state is put together
 * afresh from both whenever it is asked for.
 */
import { join } from 'node:path'
import type { SpatialState, SpatialStateUpdate } from '@brondal/shared/spatial-voice/records.ts'
import { keptForApplication } from '../application/kept.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from '../voice/app-voice.ts'
import { broadcast } from '../windows/broadcast.ts'
import { createGrid } from './grid.ts'
import { createPoses } from './poses.ts'
import type { SpatialNeeds, SpatialVoiceForPlugins } from './spatial-voice.ts'

type SpatialVoice = SpatialVoiceForPlugins & {
  /** What people do in the dialog. */
  update(changes: SpatialStateUpdate): SpatialState
}

export const spatialVoiceOf = keptForApplication((application: AppServices) => {
  const { connection, settingsFolder } = application
  const spatial: SpatialVoice = createSpatialVoice({
    connection,
    voice: voiceOf(application),
    path: join(settingsFolder, 'spatial-3d.json'),
    // Runs only when the mode switches, which creation does not do, so `spatial` has its value by
    // then.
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

  // Our own `reset` has to follow the spread, or that of the poses would replace it and the grid
  // would keep its placements.
  return {
    ...poses,
    getState,
    reset,
    update(changes) {
      // The reset goes first, so that places sent in the same update survive it.
      if (changes.reset) reset()
      if (changes.enabled !== undefined) poses.setEnabled(changes.enabled)
      grid.change(changes)
      return getState()
    },
  }
}
