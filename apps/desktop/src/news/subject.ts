import { germanOrEnglish } from '@brondal/shared/i18n/languages.ts'
import type { Subject } from '../application/subject.ts'
import { getAppLocale } from '../i18n/app-locale.ts'
import { updateNews } from '../updates/news.ts'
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
      const news = [updateNews(application), newsTickerOf(application).fetchItems(lang)]
      const items = (await Promise.all(news)).flat()
      if (lang === latestLang) broadcast('app.statusNewsChanged', items)
      return items
    },
  },
} satisfies Subject
