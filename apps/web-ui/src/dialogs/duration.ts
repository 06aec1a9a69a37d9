const UNITS = [
  { letter: 'd', seconds: 86_400, words: /^(?:d|t|days?|tage?)$/ },
  { letter: 'h', seconds: 3600, words: /^(?:h|std|hours?|stunden?)$/ },
  { letter: 'm', seconds: 60, words: /^(?:m|min|minutes?|minuten?)$/ },
  { letter: 's', seconds: 1, words: /^(?:s|sec|sek|seconds?|sekunden?)$/ },
]
const WEEK = { seconds: 604_800, words: /^(?:w|weeks?|wochen?)$/ }

/** "1h", "1d 12h" or "90 min". A mere number is one of seconds, and an empty text counts as 0. */
export function durationFromText(text: string): number | undefined {
  const typed = text.trim().toLowerCase()
  const parts = [...typed.matchAll(/(\d+)\s*([a-z]*)[\s.,]*/g)]
  // What stands between or behind the parts would be lost.
  if (parts.map(([part]) => part).join('') !== typed) return undefined
  const seconds = parts.map(([, number, word = '']) => {
    const unit = [WEEK, ...UNITS].find(({ words }) => words.test(word))
    return Number(number) * (unit?.seconds ?? (word === '' && parts.length === 1 ? 1 : Number.NaN))
  })
  const sum = seconds.reduce((sum, part) => sum + part, 0)
  return Number.isSafeInteger(sum) ? sum : undefined
}

/** Exactly as long, in as few words as people would write. */
export function textOfDuration(seconds: number): string {
  let rest = seconds
  const parts = UNITS.map(({ letter, seconds: length }) => {
    const number = Math.floor(rest / length)
    rest %= length
    return number > 0 ? [`${number}${letter}`] : []
  })
  return parts.flat().join(' ') || '0'
}
