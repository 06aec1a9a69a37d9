import type { Speaking } from './speaking.ts'

/** The microphone and the speakers of the shown tab. The registry of tabs keeps them, and tells who follows it. */
export const createMuting = ({ connection }: Speaking) => ({
  setMuted: connection.setActiveInputMuted,
  setDeafened: connection.setActiveOutputMuted,
})
