import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { WindowTitle } from '../page/WindowTitle.tsx'
import { PokeListBody } from './PokeListBody.tsx'

/** Tells of pokes above all that people do, as soon as it knows them. */
export function PokeReceivedWindow() {
  const t = useT()
  const [pokes, setPokes] = useState<readonly PokeReceived[]>([])

  useEffect(() => {
    const unsubscribe = brondalOn('app.receivedPokesChanged', setPokes)
    brondalInvoke('app.getReceivedPokes').then(setPokes).catch(console.error)
    return unsubscribe
  }, [])

  return (
    <main>
      <WindowTitle>{t('poke.receivedTitle')}</WindowTitle>
      {pokes.length > 0 && <Pokes pokes={pokes} />}
    </main>
  )
}

/**
 * Nothing in it has the focus: where the window takes the keyboard after all, the next blank of a sentence presses no
 * button.
 */
function Pokes({ pokes }: { pokes: readonly PokeReceived[] }) {
  const t = useT()
  const frame = useRef<HTMLDivElement>(null)
  useEscape(dismiss)

  useEffect(() => {
    const watching = new ResizeObserver(([entry]) => {
      const height = Math.ceil(entry!.borderBoxSize[0]!.blockSize)
      brondalInvoke('app.resizeWindow', { height }).catch(() => {})
    })
    watching.observe(frame.current!)
    return () => watching.disconnect()
  }, [])

  function dismiss() {
    const [newest] = pokes
    if (newest) brondalInvoke('app.dismissPokes', newest.id).catch(() => window.close())
  }

  return (
    <div ref={frame} className="poke-window" onPointerDown={dragWindow}>
      <PokeListBody pokes={pokes} />
      <footer>
        <button type="button" className="primary" onClick={dismiss}>
          {t('common.ok')}
        </button>
      </footer>
    </div>
  )
}

/** Where the window has no title bar, people take hold of it wherever nothing else is. */
function dragWindow({ target, currentTarget: frame, pointerId, clientX, clientY, button }: PointerEvent) {
  if (button !== 0 || (target as Element).closest('button, .selectable')) return
  const dragging = new AbortController()
  const { signal } = dragging
  frame.setPointerCapture(pointerId)
  const move = (event: globalThis.PointerEvent) => {
    window.moveTo(event.screenX - clientX, event.screenY - clientY)
  }
  frame.addEventListener('pointermove', move as EventListener, { signal })
  frame.addEventListener('lostpointercapture', () => dragging.abort(), { signal })
}
