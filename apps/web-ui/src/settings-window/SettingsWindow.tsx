/*
 * Opens the settings window and switches between its pages. The first page is picked and its view
 * loaded before there is a component to draw, so the window needs no empty state. Later choices,
 * by navigation or by a changed address, go through show, which stores the choice, waits for the
 * view and then swaps page and view together.
 */
import { type ComponentType, useEffect, useRef, useState } from 'react'
import { useEscape } from '../dialogs/escape.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { routeParameters } from '../page/window-route.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { type NamedPage, parseSettingsPage, SETTINGS_PAGES } from './pages.ts'
import { SettingsNavigation } from './SettingsNavigation.tsx'
import './settings-window.css'

const ACTIVE_PAGE = 'brondal.settings.activePage'

/**
 * Kept as one value so that a title is not drawn over the view of another page.
 */
type Shown = { page: NamedPage; View: ComponentType }

/** The window opens with the page that people see first. The others come while they look at it. */
export async function loadSettingsWindow(): Promise<ComponentType> {
  const page = pageOfAddress()
  const first = { page, View: await page.load() }
  // Loads run ahead without being waited for. One that fails is logged and does not keep the
  // window from opening.
  for (const { load } of SETTINGS_PAGES) load().catch(console.error)
  return () => <SettingsWindow first={first} />
}

function SettingsWindow({ first }: { first: Shown }) {
  const t = useT()
  const [{ page, View }, setShown] = useState(first)
  const { id } = page
  // Holds the latest choice at once, while the state follows when the view has loaded. If chat is
  // chosen and then keymap, a late chat no longer matches and is dropped.
  const chosen = useRef(page)
  // The navigation puts aria-current on the button of the shown page, which this selector finds.
  useFirstFocus('nav [aria-current]')
  useEscape(() => window.close())

  async function show(next: NamedPage) {
    chosen.current = next
    // Written before the wait, so the choice is remembered even if the window closes while the
    // view is still loading.
    writeSetting(ACTIVE_PAGE, next.id)
    const View = await next.load()
    // People may have gone on by then.
    if (chosen.current === next) setShown({ page: next, View })
  }
  // The listener keeps the show of the first drawing. That works because show relies on the ref
  // and the state setter, which stay the same, and on no drawn value.
  useEffect(() => {
    const showAsked = () => show(pageOfAddress())
    window.addEventListener('hashchange', showAsked)
    return () => window.removeEventListener('hashchange', showAsked)
  }, [])

  // The id as key makes React build the main part anew for each page, so nothing of the former
  // page's view stays behind.
  return (
    <div className="settings-window" role="dialog" aria-label={t('settings.ariaLabel')}>
      <title>{t('settings.windowTitle')}</title>
      <SettingsNavigation shown={page} onShow={show} />
      <main key={id} aria-labelledby="page-title">
        <header>
          <h1 id="page-title">{t(`settings.page.${id}.title`)}</h1>
          <p className="muted">{t(`settings.page.${id}.description`)}</p>
        </header>
        <View />
      </main>
    </div>
  )
}

/**
 * A page named in the address goes before the stored one, which is passed along as the fallback.
 */
const pageOfAddress = () => parseSettingsPage(routeParameters().get('page'), readSetting(ACTIVE_PAGE))
