import { expect, test } from 'vitest'
import type { RemoteAudioRole } from '../rtc/received.ts'
import type { Watching, WatchTile } from '../watching/state.ts'
import { shareAudioTrackVolume } from './share-volume.ts'

const [ADA, BERT] = [5, 6]
const tile = (clientId: number, type: 0 | 1) =>
  ({ uniqueId: `uid-${clientId}`, broadcast: { clientId, type, broadcastId: 1 } }) as WatchTile
const screens = [tile(ADA, 1), tile(BERT, 1)]
const ofAda: RemoteAudioRole = { kind: 'share', clientId: ADA }
const unknown: RemoteAudioRole = { kind: 'unknown' }

test.each<{ when: string; role: RemoteAudioRole; volume: number } & Partial<Watching>>([
  { when: 'it is a voice', role: { kind: 'voice' }, volume: 0 },
  { when: 'nobody has touched the slider', role: ofAda, volume: 1 },
  { when: 'people want it quiet', role: ofAda, shareVolumes: { 'uid-5': 0.3 }, volume: 0.3 },
  { when: 'another screen is muted', role: ofAda, audioMuted: { 'uid-6': true }, volume: 1 },
  { when: 'it is muted', role: ofAda, audioMuted: { 'uid-5': true }, volume: 0 },
  { when: 'only the camera is watched', role: ofAda, watched: [tile(ADA, 0)], volume: 0 },
  { when: 'it may be that of a quiet one', role: unknown, shareVolumes: { 'uid-6': 0.2 }, volume: 0.2 },
  { when: 'it may be that of a muted one', role: unknown, audioMuted: { 'uid-6': true }, volume: 0 },
])('the volume of a track when $when', ({ role, volume, ...watching }) => {
  const state = { watched: screens, audioMuted: {}, shareVolumes: {}, ...watching }
  expect(shareAudioTrackVolume(role, state)).toBe(volume)
})
