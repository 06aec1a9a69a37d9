import {
  type KeyboardEvent,
  memo,
  type SyntheticEvent,
  use,
  useDeferredValue,
  useMemo,
  useState,
} from 'react'
import { useI18n } from '../../i18n/I18nProvider.tsx'
import { readSetting, useSetting, writeSetting } from '../../settings/settings.ts'
import { type Emoji, findEmoji, loadEmoji, SKIN_TONES, withSkinTone } from './emoji-list.ts'
import './emoji.css'

const PER_ROW = 9
const STEPS: Record<string, number | undefined> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -PER_ROW,
  ArrowDown: PER_ROW,
}

const loading = loadEmoji()

/** All emoji in their groups, below those that people used last. */
export function EmojiGrid({ onPick }: { onPick(emoji: string): void }) {
  const { t, locale } = useI18n()
  const groups = use(loading)
  const language = locale === 'de' ? 0 : 1
  const [search, setSearch] = useState('')
  const wanted = useDeferredValue(search.trim())
  const found = useMemo(() => findEmoji(groups, wanted), [groups, wanted])
  const [recent] = useState(() => readSetting('brd2.chat.recentEmoji').split(' ').filter(Boolean))
  const tone = useSetting('brd2.chat.skinTone')
  const [shown, setShown] = useState({ text: '', name: '' })

  function pick(emoji: string) {
    writeSetting('brd2.chat.recentEmoji', [...new Set([emoji, ...recent])].slice(0, PER_ROW).join(' '))
    onPick(emoji)
  }

  function changeTone() {
    writeSetting('brd2.chat.skinTone', (tone + 1) % SKIN_TONES.length)
  }

  function show({ target }: SyntheticEvent) {
    if (target instanceof HTMLButtonElement) setShown({ text: target.value, name: target.ariaLabel ?? '' })
  }

  function handleKey(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget } = event
    const buttons = [...currentTarget.querySelectorAll<HTMLButtonElement>('.emoji-list button')]
    const at = buttons.indexOf(target as HTMLButtonElement)
    const isInSearch = target instanceof HTMLInputElement
    if (isInSearch && key === 'Enter' && found[0]) pick(withSkinTone(found[0].text, tone))
    else if (isInSearch && key === 'ArrowDown') buttons[0]?.focus()
    else if (at >= 0 && STEPS[key]) buttons[at + STEPS[key]]?.focus()
    else return
    event.preventDefault()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys lead from one button to the next.
    <div className="emoji-grid" onKeyDown={handleKey}>
      <nav>
        {groups.map(({ names, emoji }) => (
          <button
            key={names[1]}
            type="button"
            className="quiet"
            title={names[language]}
            aria-label={names[language]}
            onClick={({ detail }) => {
              setSearch('')
              requestAnimationFrame(() => {
                const group = document.getElementById(names[1])
                group?.scrollIntoView()
                // By the keyboard people go on from there.
                if (detail === 0) group?.querySelector('button')?.focus({ preventScroll: true })
              })
            }}
          >
            {emoji[0]!.text}
          </button>
        ))}
      </nav>
      <input
        type="search"
        // biome-ignore lint/a11y/noAutofocus: people open the picker to look for something.
        autoFocus
        placeholder={t('common.search')}
        aria-label={t('common.search')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons in it are pressed. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: a pressed button clicks. */}
      <div
        className="emoji-list"
        onClick={({ target }) => target instanceof HTMLButtonElement && pick(target.value)}
        onPointerOver={show}
        onFocus={show}
      >
        {wanted ? (
          <EmojiButtons emoji={found} tone={tone} language={language} />
        ) : (
          <>
            <div className="emoji-buttons">
              {recent.map((text) => (
                <button key={text} type="button" className="quiet" value={text}>
                  {text}
                </button>
              ))}
            </div>
            {groups.map(({ names, emoji }) => (
              <section key={names[1]} id={names[1]}>
                <h2>{names[language]}</h2>
                <EmojiButtons emoji={emoji} tone={tone} language={language} />
              </section>
            ))}
          </>
        )}
      </div>
      <footer>
        <span>{shown.text}</span>
        <span>{shown.name}</span>
        <button type="button" className="quiet" onClick={changeTone}>
          {withSkinTone('✋', tone)}
        </button>
      </footer>
    </div>
  )
}

type EmojiButtonsProps = { emoji: Emoji[]; tone: number; language: 0 | 1 }

const EmojiButtons = memo(function EmojiButtons({ emoji, tone, language }: EmojiButtonsProps) {
  return (
    <div className="emoji-buttons">
      {emoji.map(({ text, names }) => (
        <button
          key={text}
          type="button"
          className="quiet"
          value={withSkinTone(text, tone)}
          aria-label={names[language].split(', ', 1)[0]}
        >
          {withSkinTone(text, tone)}
        </button>
      ))}
    </div>
  )
})
