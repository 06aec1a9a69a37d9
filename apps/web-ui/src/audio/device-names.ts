const BACKEND = '(?:wasapi|dsound|pulse|alsa|pipewire|coreaudio)'
const SYNTHETIC_ID = new RegExp(
  `^(?:ma-(?:${BACKEND}-)?(?:in|out)|${BACKEND}-(?:in|out)|pulse-(?:sink|source)):(.*)$`,
  'is',
)

/** The device's name in an id of the voice engine, such as "ma-pulse-out:NAME". Empty for other ids. */
export function extractNameFromSyntheticDeviceId(id: string): string {
  const [, name = ''] = SYNTHETIC_ID.exec(id.trim()) ?? []
  return name.trim()
}

/** Whether two names are the same or one is a part of the other: each list puts something else around them. */
export function isSameDeviceName(one: string, other: string): boolean {
  const [a, b] = [simplified(one), simplified(other)]
  return a !== '' && b !== '' && (a.includes(b) || b.includes(a))
}

/** Without the driver that some lists put behind it, as in "Headset (PulseAudio)". */
export function withoutDriver(name: string): string {
  const trimmed = name.trim()
  const start = trimmed.endsWith(')') ? trimmed.lastIndexOf('(') : -1
  const isSuffix = start >= 0 && trimmed.indexOf(')', start) === trimmed.length - 1
  return isSuffix ? trimmed.slice(0, start).trim() : trimmed
}

/** The output that is called so, or shares most of the words that tell devices apart. */
export function bestBrowserOutputMatch<Output extends Pick<MediaDeviceInfo, 'deviceId' | 'label'>>(
  outputs: Output[],
  wantedNames: string[],
): Output | null {
  const names = wantedNames.filter((name) => name.trim() !== '')
  const known = outputs.filter(({ deviceId, label }) => deviceId && label)
  for (const name of names) {
    const called = known.find(({ label }) => isSameDeviceName(name, label))
    if (called) return called
  }
  const scores = known.map((output) => Math.max(0, ...names.map((name) => sharedWords(name, output.label))))
  const best = Math.max(...scores)
  return best >= 0.5 ? known[scores.indexOf(best)]! : null
}

/** How many of the name's words the label has, from 0 to 1. */
function sharedWords(name: string, label: string): number {
  const wanted = distinctiveWords(name)
  const offered = distinctiveWords(label)
  const hits = wanted.filter((word) => offered.some((other) => other.includes(word) || word.includes(other)))
  return wanted.length > 0 ? hits.length / wanted.length : 0
}

const GENERIC_WORDS = new Set(
  (
    'lautsprecher speakers speaker headphones headphone headset kopfhörer audio output default communications ' +
    'generic'
  ).split(' '),
)

const distinctiveWords = (name: string) =>
  simplified(name)
    .split(/[^a-z0-9+#]/)
    .filter((word) => word.length > 2 && !GENERIC_WORDS.has(word))

const simplified = (name: string) => name.toLowerCase().replace(/\s+/g, ' ').trim()
