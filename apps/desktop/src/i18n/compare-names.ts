import { getIntlLocale, subscribeAppLocale } from './app-locale.ts'

let collator = collatorOfLanguage()
subscribeAppLocale(() => {
  collator = collatorOfLanguage()
})

/** Orders names as people do in the language that they read: without regard to case and accents. */
export const compareNames = (one: string, other: string): number => collator.compare(one, other)

function collatorOfLanguage(): Intl.Collator {
  return new Intl.Collator(getIntlLocale(), { sensitivity: 'base' })
}
