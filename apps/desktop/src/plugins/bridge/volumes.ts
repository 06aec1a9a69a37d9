import type { ServerTabs } from '../../session/server-tabs.ts'
import type { AppVoice } from '../../voice/service.ts'
import { isNamed } from './connections.ts'
import type { VolumeOperations } from './contract.ts'

/** How loud plugins make people. Without a tab, those are meant whom people hear. */
export function createPluginVolumes(connection: ServerTabs, voice: AppVoice) {
  return {
    async setClientVolume(clientId, volume, target, owner) {
      const tab = isNamed(target) ? String(target) : connection.getVoiceBindConnectionId()
      if (tab) voice.setPluginClientVolume(tab, clientId, Number(volume), owner)
    },
    async setClientMuted(clientId, muted, target) {
      voice.setPluginClientMuted(String(target ?? ''), clientId, Boolean(muted))
    },
  } satisfies VolumeOperations
}
