import { failureInWordsOfOthers } from '../i18n/log-words.ts'

const LONGEST = 500

/** What a web service says of its refusal, for people to read. Undefined where it has no words. */
export function refusalInWords(...told: unknown[]): Error | undefined {
  const words = told.find((words): words is string => typeof words === 'string' && words.trim() !== '')
  if (words === undefined) return undefined
  return failureInWordsOfOthers(words.trim().slice(0, LONGEST), 'refused by the service')
}
