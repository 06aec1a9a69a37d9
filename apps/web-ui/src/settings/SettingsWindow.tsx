/*
 * Draws the settings window with its navigation and the page that is shown, whose view comes with
 * the page object. A choice in the navigation and a changed address both go through show, which
 * swaps the page and stores its id, so a later window without a page in its address opens there
 * again.
 */
import { useEffect, useState } from 'react'
import { routeParameters } from '../app/window-route.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { parseSettingsPage, type SettingsPage } from './pages.ts'
import { SettingsNavigation } from './SettingsNavigation.tsx'
import { readSetting, writeSetting } from './settings.ts'
import './settings-window.css'

const ACTIVE_PAGE = 'brondal.settings.activePage'

export function SettingsWindow() {
  const t = useT()
  // The function itself is passed, not its result, so address and setting are read for the first
  // drawing and not at each one.
  const [page, setPage] = useState(pageOfAddress)
  const { id, View } = page
  useFirstFocus('nav [aria-current]')
  useEscape(() => window.close())

  // An address change also ends here, so a page opened from outside is remembered like one that
  // was clicked.
  function show(next: SettingsPage) {
    setPage(next)
    writeSetting(ACTIVE_PAGE, next.id)
  }
  // Registered once, with the show of the first drawing. It uses just the state setter and its
  // argument, so it does not go stale.
  useEffect(() => {
    const showAsked = () => show(pageOfAddress())
    window.addEventListener('hashchange', showAsked)
    return () => window.removeEventListener('hashchange', showAsked)
  }, [])

  // With the id as key, React replaces the whole main part when the page changes instead of
  // reusing it.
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
 * The page parameter of the address comes first. If it is absent or unknown, the stored id
 * decides.
 */
const pageOfAddress = () => parseSettingsPage(routeParameters().get('page'), readSetting(ACTIVE_PAGE))
