import { isRtlLocale } from '@brondal/shared/i18n/languages.ts'
import { getAppLocale, t } from '../i18n/app-locale.ts'

/** In place of a page that crashes again and again. Where it leads back to stands in its fragment. */
export const CRASHED_PAGE = '/crashed.html'

export const crashedPage = () => `<!doctype html>
<html lang="${getAppLocale()}" dir="${isRtlLocale(getAppLocale()) ? 'rtl' : 'ltr'}">
  <meta charset="utf-8" />
  <meta name="color-scheme" content="light dark" />
  <link rel="icon" href="data:," />
  <style>
    body { display: grid; place-content: center; justify-items: center; height: 100vh; margin: 0; font: 14px system-ui }
    button { padding: 6px 16px; font: inherit }
  </style>
  <p>${t('pages.notDrawn')}</p>
  <button autofocus onclick="location.replace('index.html' + location.hash)">${t('common.retry')}</button>
</html>`
