const TONES = [95, 118, 142, 162, 178, 198, 28, 38, 48, 58]

/** The time of day, such as "09:05:03". */
export const formatPokeTime = (timestamp: number): string => new Date(timestamp).toTimeString().slice(0, 8)

/** What stands for somebody without a picture: "AM" for Anna Maria, "AN" for Anna. */
export function pokeInitials(name: string): string {
  const [first, second] = name.trim().split(/\s+/)
  if (!first) return '?'
  const [letter = '', next = ''] = first
  const [secondLetter = next] = second ?? ''
  return (letter + secondLetter).toUpperCase()
}

/** The hue by which people know somebody again. */
export function pokeAvatarTone(name: string): number {
  let hash = 0
  for (let at = 0; at < name.length; at++) hash = (Math.imul(hash, 31) + name.charCodeAt(at)) | 0
  return TONES[Math.abs(hash) % TONES.length]!
}
