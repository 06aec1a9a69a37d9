import type { AppVoice } from '../../voice/service.ts'
import type { WhisperOperations } from './contract.ts'

export function createWhisper(voice: AppVoice) {
  return {
    async setWhisperTargets(wanted) {
      const clientIds = [...new Set(wanted)].filter((id) => Number.isInteger(id) && id > 0)
      if (clientIds.length === 0) return voice.stopWhisper()
      voice.startWhisper({ userId: '', nickname: '', clientIds, channelIds: [] })
    },
    clearWhisper: async () => voice.stopWhisper(),
  } satisfies WhisperOperations
}
