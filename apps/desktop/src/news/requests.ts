import { germanOrEnglish } from '@brondal/shared/i18n/languages.ts'
import { getAppLocale } from '../i18n/app-locale.ts'
import type { Subject } from '../requests/subject.ts'
import { broadcast } from '../windows/broadcast.ts'
import { newsTickerOf } from './news-ticker.ts'

/** What people read now: answers in the language before it may come later. */
let latestLang: string | undefined

/** What the status bar scrolls. */
export const news = {
  requests: {
    'app.getStatusNews': (_, { application }) =>
      newsTickerOf(application).getCachedItems(germanOrEnglish(getAppLocale())),
    'app.refreshStatusNews': async ({ lang }, { application }) => {
      latestLang = lang
      const items = await newsTickerOf(application).fetchItems(lang)
      if (lang === latestLang) broadcast('app.statusNewsChanged', items)
      return items
    },
  },
} satisfies Subject
