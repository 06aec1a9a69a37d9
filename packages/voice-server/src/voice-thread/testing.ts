import type { Client } from './client.ts'
import type { Presence } from './messages.ts'

/** Somebody in a channel whom everybody there may hear. */
export function testClient(id: number, presence: Partial<Presence> = {}): Client {
  const usual = { channelId: 1, isPerson: true, talkPower: 0, neededTalkPower: 0, isDeaf: false, crowd: '' }
  return { id, presence: { ...usual, ...presence }, cameAt: 0, line: undefined }
}
