import { getAppLocale } from '../i18n/app-locale.ts'
import type { Subject } from '../requests/subject.ts'
import { broadcast } from '../windows/broadcast.ts'

/** What the status bar scrolls. */
export const news = {
  requests: {
    'app.getStatusNews': (_, { services }) =>
      services.newsTicker.getCachedItems(getAppLocale() === 'en' ? 'en' : 'de'),
    'app.refreshStatusNews': async ({ lang }, { services }) => {
      const items = await services.newsTicker.fetchItems(lang)
      broadcast('app.statusNewsChanged', items)
      return items
    },
  },
} satisfies Subject
