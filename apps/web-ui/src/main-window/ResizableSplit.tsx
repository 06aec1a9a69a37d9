import { type KeyboardEvent, type ReactElement, useEffect, useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { readSetting, writeSetting } from '../settings/settings.ts'
import './resizable-split.css'

const KEY_STEP = 2

type SplitOptions = {
  /** "horizontal" places the panes side by side, "vertical" stacks them. */
  direction: 'horizontal' | 'vertical'
  /** The limits of the first pane's share, in per cent. */
  min: number
  max: number
  /** The setting that keeps the share. */
  persistKey: 'brd2.layout.treeInfoSplit' | 'brd2.layout.chatSplit'
}

type Pane = ReactElement | null

/**
 * Two panes with a divider between them that can be dragged or moved by the arrow keys. Without one of them (null) the
 * other has all the room, and keeps what people have begun in it. `--least-second` is the least length of the second.
 */
export function ResizableSplit({
  direction,
  min,
  max,
  persistKey,
  children: [first, second],
}: SplitOptions & { children: [Pane, Pane] }) {
  const t = useT()
  const split = useRef<HTMLDivElement>(null)
  const limited = (size: number) => Math.min(max, Math.max(min, size))
  const [size, setSize] = useState(() => limited(readSetting(persistKey)))
  const dragging = useRef<AbortController>(null)
  useEffect(() => () => dragging.current?.abort(), [])

  function keep(kept: number) {
    writeSetting(persistKey, kept)
    if (persistKey !== 'brd2.layout.treeInfoSplit') return
    const { width } = split.current!.getBoundingClientRect()
    if (width > 0) writeSetting('brd2.layout.treeColumnPx', (kept * width) / 100)
  }

  function startDrag() {
    const drag = new AbortController()
    dragging.current?.abort()
    dragging.current = drag
    let dragged = size
    window.addEventListener(
      'pointermove',
      ({ clientX, clientY }) => {
        const { left, top, width, height } = split.current!.getBoundingClientRect()
        const share = direction === 'horizontal' ? (clientX - left) / width : (clientY - top) / height
        dragged = limited(share * 100)
        setSize(dragged)
      },
      { signal: drag.signal },
    )
    for (const end of ['pointerup', 'pointercancel']) {
      window.addEventListener(
        end,
        () => {
          drag.abort()
          keep(dragged)
        },
        { signal: drag.signal },
      )
    }
  }

  /** The second pane may need more than it was given. */
  function shownShare(): number {
    const { firstElementChild, lastElementChild } = split.current!
    const [one, other] = [firstElementChild!, lastElementChild!].map((pane) => {
      const { width, height } = pane.getBoundingClientRect()
      return direction === 'horizontal' ? width : height
    })
    return limited((100 * one!) / (one! + other!))
  }

  function moveByKey(event: KeyboardEvent) {
    const [less, more] = direction === 'horizontal' ? ['ArrowLeft', 'ArrowRight'] : ['ArrowUp', 'ArrowDown']
    if (event.key !== less && event.key !== more) return
    event.preventDefault()
    const moved = limited(shownShare() + (event.key === more ? KEY_STEP : -KEY_STEP))
    setSize(moved)
    keep(moved)
  }

  const hasBoth = first !== null && second !== null
  const tracks = hasBoth
    ? `minmax(0, ${size}fr) var(--divider) minmax(var(--least-second), ${100 - size}fr)`
    : 'minmax(0, 1fr)'
  return (
    <div
      ref={split}
      className="split"
      style={direction === 'horizontal' ? { gridTemplateColumns: tracks } : { gridTemplateRows: tracks }}
    >
      {first !== null && <div className="split-pane">{first}</div>}
      {hasBoth && (
        // biome-ignore lint/a11y/useSemanticElements: a line of text cannot be dragged.
        <div
          role="separator"
          className="split-divider"
          aria-label={t(direction === 'horizontal' ? 'layout.treeWidth' : 'layout.chatHeight')}
          aria-orientation={direction === 'horizontal' ? 'vertical' : 'horizontal'}
          aria-valuenow={Math.round(size)}
          aria-valuemin={min}
          aria-valuemax={max}
          tabIndex={0}
          onPointerDown={startDrag}
          onKeyDown={moveByKey}
        />
      )}
      {second !== null && <div className="split-pane">{second}</div>}
    </div>
  )
}
