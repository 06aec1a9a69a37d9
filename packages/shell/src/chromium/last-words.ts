import type { Readable } from 'node:stream'

const MOST_LETTERS = 4000
const MOST_LINES = 3

/** Follows what Chromium writes for people at a terminal. Answers what its last lines tell at any moment. */
export function noteLastWords(output: Readable): () => string {
  let text = ''
  output.setEncoding('utf8').on('data', (more: string) => {
    text = (text + more).slice(-MOST_LETTERS)
  })
  // Before its words, Chromium names processes, times and places in its code.
  const wordsOf = (line: string) => line.replace(/^\[[^\]]*\] ?/, '').trim()
  return () => text.split('\n').map(wordsOf).filter(Boolean).slice(-MOST_LINES).join('\n')
}
