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
import { readingKey } from '../../page/reading-key.ts'
import { readSetting, useSetting, writeSetting } from '../../settings/settings.ts'
import { type Emoji, emojiIn, findEmoji, SKIN_TONES, withSkinTone } from './emoji-list.ts'
import './emoji.css'

const PER_ROW = 9
const STEPS: Record<string, number | undefined> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -PER_ROW,
  ArrowDown: PER_ROW,
}

/** All emoji in their groups, below those that people used last. */
export function EmojiGrid({ onPick }: { onPick(emoji: string): void }) {
  const { t, locale } = useI18n()
  const groups = use(emojiIn(locale))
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
    const { target, currentTarget } = event
    const key = readingKey(event)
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
        {groups.map(({ name, emoji }) => (
          <button
            key={name}
            type="button"
            className="quiet"
            title={name}
            aria-label={name}
            onClick={({ detail }) => {
              setSearch('')
              requestAnimationFrame(() => {
                const group = document.getElementById(name)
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
          <EmojiButtons emoji={found} tone={tone} />
        ) : (
          <>
            <div className="emoji-buttons">
              {recent.map((text) => (
                <button key={text} type="button" className="quiet" value={text}>
                  {text}
                </button>
              ))}
            </div>
            {groups.map(({ name, emoji }) => (
              <section key={name} id={name}>
                <h2>{name}</h2>
                <EmojiButtons emoji={emoji} tone={tone} />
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

const EmojiButtons = memo(function EmojiButtons({ emoji, tone }: { emoji: Emoji[]; tone: number }) {
  return (
    <div className="emoji-buttons">
      {emoji.map(({ text, name }) => (
        <button key={text} type="button" className="quiet" value={withSkinTone(text, tone)} aria-label={name}>
          {withSkinTone(text, tone)}
        </button>
      ))}
    </div>
  )
})
