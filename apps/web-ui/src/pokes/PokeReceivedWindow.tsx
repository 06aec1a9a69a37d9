import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { useEffect, useRef, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { PokeListBody } from './PokeListBody.tsx'

/**
 * Tells of pokes above all that people do. Nothing in it has the focus: where the window takes the keyboard after all,
 * the next blank of a sentence presses no button.
 */
export function PokeReceivedWindow() {
  const t = useT()
  const [pokes, setPokes] = useState<readonly PokeReceived[]>([])
  const frame = useRef<HTMLElement>(null)
  useEscape(dismiss)

  useEffect(() => {
    const unsubscribe = brondalOn('app.receivedPokesChanged', setPokes)
    brondalInvoke('app.getReceivedPokes').then(setPokes).catch(console.error)
    return unsubscribe
  }, [])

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
    <main ref={frame} className="poke-window">
      <title>{t('poke.receivedTitle')}</title>
      <PokeListBody pokes={pokes} />
      <footer>
        <button type="button" className="primary" onClick={dismiss}>
          {t('common.ok')}
        </button>
      </footer>
    </main>
  )
}
