import { type CSSProperties, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { loadedEarly } from '../keyboard/loaded-early.tsx'
import { useSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'

const PICKER_WIDTH = 352
const PICKER_HEIGHT = 435
const EDGE = 8

const EmojiGrid = loadedEarly(async () => (await import('./emoji/EmojiGrid.tsx')).EmojiGrid)

/** A button with the emoji that was picked last, and the picker above it. */
export function ChatEmojiPicker({ disabled, onPick }: { disabled: boolean; onPick(emoji: string): void }) {
  const last = useSetting('brd2.chat.lastEmoji')
  const [place, setPlace] = useState<CSSProperties>()
  const button = useRef<HTMLButtonElement>(null)
  const picker = useRef<HTMLDivElement>(null)
  const isOpen = place !== undefined && !disabled

  const findPlace = () => setPlace(placeAbove(button.current!.getBoundingClientRect()))
  useEffect(() => {
    if (!isOpen) return
    const closing = new AbortController()
    const { signal } = closing
    window.addEventListener('resize', findPlace, { signal })
    window.addEventListener(
      'pointerdown',
      ({ target }) => {
        const isInside = [button, picker].some(({ current }) => current?.contains(target as Node))
        if (!isInside) setPlace(undefined)
      },
      { signal },
    )
    window.addEventListener('keydown', ({ key }) => key === 'Escape' && close(), { signal })
    return () => closing.abort()
  }, [isOpen])

  function close() {
    setPlace(undefined)
    useClientStore.getState().askToWrite()
  }

  function pick(emoji: string) {
    setPlace(undefined)
    writeSetting('brd2.chat.lastEmoji', emoji)
    onPick(emoji)
  }

  return (
    <>
      <button
        ref={button}
        type="button"
        className="quiet chat-emoji-button"
        title="Emoticons"
        aria-label="Emoticons"
        aria-expanded={isOpen}
        disabled={disabled}
        onClick={() => (isOpen ? setPlace(undefined) : findPlace())}
      >
        {last}
      </button>
      {isOpen &&
        createPortal(
          <div
            ref={picker}
            className="chat-emoji-picker"
            role="dialog"
            aria-label="Emoticons"
            style={{ ...place, width: PICKER_WIDTH, height: PICKER_HEIGHT }}
            // With the mouse, people go on in the search.
            onMouseDown={(event) => (event.target as Element).closest('input') || event.preventDefault()}
          >
            <EmojiGrid onPick={pick} />
          </div>,
          document.body,
        )}
    </>
  )
}

function placeAbove({ left, top }: DOMRect): CSSProperties {
  return {
    left: Math.max(EDGE, Math.min(left, window.innerWidth - PICKER_WIDTH - EDGE)),
    top: Math.max(EDGE, top - PICKER_HEIGHT - 6),
  }
}
