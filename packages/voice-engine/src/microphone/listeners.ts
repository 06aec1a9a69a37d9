import type { Audience } from '../messages.ts'

/** Whom something is for. They become fewer when somebody leaves. */
export type Listeners = { audience: Audience }

/** Such as a whisper after the last one has left. It must never become speech for the channel. */
export function isForNobody({ audience }: Listeners): boolean {
  return audience !== 'channel' && audience.clientIds.length + audience.channelIds.length === 0
}

export function without(audience: Audience, hasLeft: (clientId: number) => boolean): Audience {
  if (audience === 'channel') return audience
  return { ...audience, clientIds: audience.clientIds.filter((clientId) => !hasLeft(clientId)) }
}
