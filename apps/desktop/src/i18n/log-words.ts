import type { TextParams } from '@brondal/shared/i18n/translator.ts'

/** Far more than are ever on their way into the log. */
const MOST_SENTENCES = 1000
/** Before them stand a tag, and what has failed. */
const MOST_STARTS = 6

const wordsBySentence = new Map<string, string>()

/**
 * The log names our sentences by their key, without what they quote: people, servers and files, in twelve languages.
 * Numbers stay, and so does a sentence within another, by its own key.
 */
export function logSentenceAs(key: string, sentence: string, params: TextParams = {}): void {
  const told = Object.entries(params)
    .map(([name, value]) => [name, typeof value === 'string' ? wordsBySentence.get(value) : value])
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${name}: ${value}`)
  wordsBySentence.delete(sentence)
  wordsBySentence.set(sentence, told.length > 0 ? `${key} (${told.join(', ')})` : key)
  if (wordsBySentence.size > MOST_SENTENCES) wordsBySentence.delete(wordsBySentence.keys().next().value!)
}

/** A failure in the words of somebody else, which may name anybody. People read them, and the log says `key` instead. */
export function failureInWordsOfOthers(words: string, key: string, params?: TextParams): Error {
  const error = new Error(words)
  logSentenceAs(key, words, params)
  return error
}

/** A line as it stands in the log. Its sentence comes last, or before a stack. */
export function inLogWords(line: string): string {
  const stackAt = line.indexOf('\n    at ')
  const end = stackAt < 0 ? line.length : stackAt
  let start = 0
  for (let tries = 0; tries < MOST_STARTS && start < end; tries += 1) {
    const words = wordsBySentence.get(line.slice(start, end))
    if (words !== undefined) return line.slice(0, start) + words + line.slice(end)
    const next = /(?:: |\] )/.exec(line.slice(start, Math.min(end, start + 300)))
    if (!next) break
    start += next.index + 2
  }
  return line
}
