import { getAppLocale } from '../i18n/app-locale.ts'
import type { Subject } from '../requests/subject.ts'
import { broadcast } from '../windows/broadcast.ts'

/** What people read now: answers in the language before it may come later. */
let latestLang: string | undefined

/** What the status bar scrolls. */
export const news = {
  requests: {
    'app.getStatusNews': (_, { services }) =>
      services.newsTicker.getCachedItems(getAppLocale() === 'en' ? 'en' : 'de'),
    'app.refreshStatusNews': async ({ lang }, { services }) => {
      latestLang = lang
      const items = await services.newsTicker.fetchItems(lang)
      if (lang === latestLang) broadcast('app.statusNewsChanged', items)
      return items
    },
  },
} satisfies Subject
