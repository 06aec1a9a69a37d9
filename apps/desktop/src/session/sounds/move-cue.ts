import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { ViewReasonId } from '../../protocol/values.ts'

const { UserAction, Moved, ChannelKick } = ViewReasonId

/** What a move is for the own client, which decides its cue. */
export type SoundedMove = { reasonId: number; selfMoved: boolean; toOwn: boolean; fromOwn: boolean }

const CUES = new Map<number, [selfMoved: SoundEventKey, toOwn: SoundEventKey, fromOwn: SoundEventKey]>([
  [Moved, ['user.moved.self', 'user.joined.moved', 'user.left.moved']],
  [UserAction, ['channel.joined', 'user.joined', 'user.left']],
  [ChannelKick, ['channel.kicked', 'user.joined.kicked', 'user.left.kicked.channel']],
])

/** The own client's move counts before others who come into its channel, and they before those who leave it. */
export function moveCue({ reasonId, selfMoved, toOwn, fromOwn }: SoundedMove): SoundEventKey | undefined {
  const [self, joined, left] = CUES.get(reasonId) ?? []
  if (selfMoved) return self
  return toOwn ? joined : fromOwn ? left : undefined
}
