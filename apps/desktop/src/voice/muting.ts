import type { Voice } from './voice.ts'

// The microphone and the speakers of the shown tab. The registry of tabs keeps them, and tells who follows it.

export const setMuted = ({ connection }: Voice, isMuted: boolean) => connection.setActiveInputMuted(isMuted)

export const setDeafened = ({ connection }: Voice, isDeafened: boolean) =>
  connection.setActiveOutputMuted(isDeafened)
