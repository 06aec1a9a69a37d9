import type { AppServices } from '../../session/subject.ts'
import type { SpatialVoiceForPlugins } from '../../spatial-voice/spatial-voice.ts'
import type { AppVoice } from '../../voice/service.ts'
import { createConnections } from './connections.ts'
import type { BridgeOperations } from './contract.ts'
import { createNews } from './news.ts'
import { createPlaces } from './places.ts'
import { createSounds } from './sounds.ts'
import { createPluginVolumes } from './volumes.ts'
import { createWhisper } from './whisper.ts'

export type PluginHostBridge = ReturnType<typeof createPluginHostBridge>

type Needs = { application: AppServices; voice: AppVoice; spatial: SpatialVoiceForPlugins }

/** What plugins reach in the program, made of all its subjects. There is one for the life of the process. */
export function createPluginHostBridge({ application, voice, spatial }: Needs) {
  const { connection } = application
  const { forgetPlaces, ...places } = createPlaces(connection, spatial)
  const { stopSounds, ...sounds } = createSounds(voice)
  voice.onVoiceRebound(places.reapplyDeferredSpatial)
  return {
    ...createConnections(application),
    ...createPluginVolumes(connection, voice),
    ...places,
    ...createWhisper(voice),
    ...sounds,
    ...createNews(connection),

    pluginStopped(pluginId, reason) {
      stopSounds(pluginId)
      forgetPlaces(pluginId)
      spatial.releasePluginLock(pluginId, reason)
      const restored = voice.forgetPluginVolumes(pluginId)
      if (restored > 0)
        console.info(`[spatial] restored ${restored} client gain(s) set by ${pluginId} (plugin ${reason})`)
    },
  } satisfies BridgeOperations
}
