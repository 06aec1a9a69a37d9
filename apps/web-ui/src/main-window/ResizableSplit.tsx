import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { readSetting, writeSetting } from '../settings/settings.ts'
import './resizable-split.css'

const KEY_STEP = 2

type SplitOptions = {
  /** "horizontal" places the panes side by side, "vertical" stacks them. */
  direction: 'horizontal' | 'vertical'
  /** The first pane's share in per cent. One that is kept across starts has its own. */
  initial?: number
  min?: number
  max?: number
  persistKey?: 'brd2.layout.treeInfoSplit'
}

/**
 * Two panes with a divider between them that can be dragged or moved by the arrow keys. Without a first pane (null)
 * the second has all the room, and keeps what people have begun in it.
 */
export function ResizableSplit({
  direction,
  initial = 50,
  min = 15,
  max = 80,
  persistKey,
  children: [first, second],
}: SplitOptions & { children: [ReactNode, ReactNode] }) {
  const split = useRef<HTMLDivElement>(null)
  const limited = (size: number) => Math.min(max, Math.max(min, size))
  const [size, setSize] = useState(() => limited(persistKey ? readSetting(persistKey) : initial))
  const dragging = useRef<AbortController>(null)
  useEffect(() => () => dragging.current?.abort(), [])

  function keep(kept: number) {
    if (!persistKey) return
    writeSetting(persistKey, kept)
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

  function moveByKey(event: KeyboardEvent) {
    const [less, more] = direction === 'horizontal' ? ['ArrowLeft', 'ArrowRight'] : ['ArrowUp', 'ArrowDown']
    if (event.key !== less && event.key !== more) return
    event.preventDefault()
    const moved = limited(size + (event.key === more ? KEY_STEP : -KEY_STEP))
    setSize(moved)
    keep(moved)
  }

  const hasFirst = first !== null
  const tracks = hasFirst
    ? `minmax(0, ${size}fr) var(--divider) minmax(0, ${100 - size}fr)`
    : 'minmax(0, 1fr)'
  return (
    <div
      ref={split}
      className="split"
      style={direction === 'horizontal' ? { gridTemplateColumns: tracks } : { gridTemplateRows: tracks }}
    >
      {hasFirst && <div className="split-pane">{first}</div>}
      {hasFirst && (
        // biome-ignore lint/a11y/useSemanticElements: a line of text cannot be dragged.
        <div
          role="separator"
          className="split-divider"
          aria-orientation={direction === 'horizontal' ? 'vertical' : 'horizontal'}
          aria-valuenow={Math.round(size)}
          aria-valuemin={min}
          aria-valuemax={max}
          tabIndex={0}
          onPointerDown={startDrag}
          onKeyDown={moveByKey}
        />
      )}
      <div className="split-pane">{second}</div>
    </div>
  )
}
