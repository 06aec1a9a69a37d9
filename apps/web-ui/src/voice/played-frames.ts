/** Opus for voice and for music. */
export const PLAYED_CODECS = [4, 5]

/** One number for one client of one server tab: on each server the same client ids mean other people. */
export function voicePlaybackClientId(connectionId: string | null | undefined, clientId: number): number {
  if (!connectionId) return clientId >>> 0
  // FNV-1a.
  let hash = 2_166_136_261
  for (let at = 0; at < connectionId.length; at += 1)
    hash = Math.imul(hash ^ connectionId.charCodeAt(at), 16_777_619)
  return (Math.imul(hash, 2_654_435_761) ^ clientId) >>> 0
}
