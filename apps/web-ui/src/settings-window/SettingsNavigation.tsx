/*
 * Draws the search field and the page buttons of the settings window. The query is the one thing
 * kept here, and the pages found and the tab stop are worked out from it at each drawing. Which
 * page is shown belongs to the parent, which hears of a choice through onShow.
 */
import { type KeyboardEvent, useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { type NamedPage, SETTINGS_PAGES } from './pages.ts'

const SECTIONS = ['general', 'audio'] as const

/**
 * The pages by section. A search keeps those whose name, title or description has the text. Up and down go from one
 * to the next, also from the search.
 */
export function SettingsNavigation({ shown, onShow }: { shown: NamedPage; onShow(page: NamedPage): void }) {
  const t = useT()
  const list = useRef<HTMLElement>(null)
  const [query, setQuery] = useState('')
  // A blank query becomes empty text, which every text includes, so all pages stay.
  const wanted = query.trim().toLowerCase()
  // The texts are compared as translated, so the same query can find other pages in another
  // language.
  const found = SETTINGS_PAGES.filter(({ id }) =>
    [t(`settings.nav.${id}`), t(`settings.page.${id}.title`), t(`settings.page.${id}.description`)].some(
      (text) => text.toLowerCase().includes(wanted),
    ),
  )
  // One button at a time can be reached with Tab: that of the shown page, or the first one found
  // if the search hides the shown page. The comparison is by identity, so the page must be an
  // object out of SETTINGS_PAGES.
  const tabStop = found.includes(shown) ? shown : found[0]

  function goOn(event: KeyboardEvent) {
    // Other keys give undefined and go on to do what they normally do.
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
    if (!step) return
    event.preventDefault()
    // Read from the document at each key press, so the stops are what the search has left over, in
    // the order seen: the field first, then the buttons section by section.
    const stops = [...list.current!.querySelectorAll<HTMLElement>('input, button')]
    // There is no wrapping round. Up from the search field gives index -1 and down from the last
    // button gives one past the end, and in both cases nothing is there to focus.
    const next = stops[stops.indexOf(document.activeElement as HTMLElement) + step]
    next?.focus()
    // Runs the button's own onClick, so the page opens as the focus arrives. On the search field a
    // click sets off nothing here.
    next?.click()
  }

  return (
    <nav ref={list} aria-label={t('settings.navAria')} onKeyDown={goOn}>
      <input
        type="search"
        placeholder={t('common.search')}
        aria-label={t('settings.searchAria')}
        value={query}
        onChange={({ target }) => setQuery(target.value)}
        onKeyDown={({ key }) => key === 'Enter' && found[0] && onShow(found[0])}
      />
      {found.length === 0 && <p className="muted">{t('settings.navEmpty')}</p>}
      {SECTIONS.map((section) => {
        // The order within the section is that of SETTINGS_PAGES. A section without a hit is left
        // out together with its heading.
        const pages = found.filter((page) => page.section === section)
        return (
          pages.length > 0 && (
            <section key={section}>
              <h2>{t(`settings.nav.${section}`)}</h2>
              {pages.map((page) => (
                <button
                  key={page.id}
                  type="button"
                  aria-current={page === shown ? 'page' : undefined}
                  tabIndex={page === tabStop ? 0 : -1}
                  onClick={() => onShow(page)}
                >
                  <SpriteIcon id={page.icon} />
                  {t(`settings.nav.${page.id}`)}
                </button>
              ))}
            </section>
          )
        )
      })}
    </nav>
  )
}
