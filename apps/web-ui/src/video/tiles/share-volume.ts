import type { RemoteAudioRole } from '../rtc/received.ts'
import { isScreen } from '../watching/broadcasts.ts'
import type { Watching } from '../watching/state.ts'

/** How loud a received track is, from 0 to 1. Voices come another way, and nobody is to hear them twice. */
export function shareAudioTrackVolume(
  role: RemoteAudioRole,
  { watched, audioMuted, shareVolumes }: Pick<Watching, 'watched' | 'audioMuted' | 'shareVolumes'>,
): number {
  if (role.kind === 'voice') return 0
  const screens = watched.filter(({ broadcast }) => isScreen(broadcast))
  // Until the server says whose sound it is, it may be that of any.
  const possible =
    role.kind === 'share' ? screens.filter(({ broadcast }) => broadcast.clientId === role.clientId) : screens
  const volumes = possible.map(({ uniqueId }) => (audioMuted[uniqueId] ? 0 : (shareVolumes[uniqueId] ?? 1)))
  return volumes.length > 0 ? Math.min(...volumes) : 0
}
