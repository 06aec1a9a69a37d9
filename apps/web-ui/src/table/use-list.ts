import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { brondalOn } from '../bridge/brondal.ts'
import { useShownTab } from '../store/client-store.ts'
import { withdrawPrompt } from '../text-input/tab-prompt.ts'

export type List<Row> = ReturnType<typeof useList<Row>>
/** `loads` is how often the rows have come. */
type Loaded<Row> = { rows: Row[]; loads: number; isLoading: boolean; error: string }

/**
 * What a dialog lists of its server, from its opening on. The rows stay until the next ones are there, so that people
 * keep their place. Of several loads only the last one counts, and one that fails leaves no rows, unless
 * `keepsRows`.
 */
export function useList<Row>(load: () => Promise<Row[]>, { keepsRows = false } = {}) {
  const [list, setList] = useState<Loaded<Row>>({ rows: [], loads: 0, isLoading: true, error: '' })
  const [isBusy, setBusy] = useState(false)
  const latest = useRef<object>(null)
  const keyboardPlace = useRef<Element>(null)
  const setError = (error: string) => setList((list) => ({ ...list, error }))

  async function reload(read = load): Promise<void> {
    const loading = {}
    latest.current = loading
    setList((list) => ({ ...list, isLoading: true, error: '' }))
    const next = await read().then(
      (rows) => ({ rows, error: '' }),
      (error) => ({ ...(!keepsRows && { rows: [] }), error: errorText(error) }),
    )
    if (latest.current === loading)
      setList((list) => ({ ...list, ...next, loads: list.loads + 1, isLoading: false }))
  }

  /** On a slow line, the rows below would only move up once people aim at them. */
  function takeAway(row: Row): void {
    // What is on its way still has it.
    latest.current = null
    setList((list) => ({ ...list, rows: list.rows.filter((other) => other !== row) }))
  }

  /** Does something that nothing else may meet halfway. What failed stands in `error`, or where `tellFailure` puts it. */
  async function whileBusy(act: () => Promise<unknown>, tellFailure = setError): Promise<void> {
    keyboardPlace.current = document.activeElement
    setBusy(true)
    setError('')
    await act().catch((error) => tellFailure(errorText(error)))
    setBusy(false)
  }

  // What was disabled meanwhile has lost the keyboard.
  useEffect(() => {
    const { current: place } = keyboardPlace
    if (!isBusy && document.activeElement === document.body && place instanceof HTMLElement) place.focus()
  }, [isBusy])

  const begin = useEffectEvent(reload)
  useEffect(() => {
    begin()
    // A "Really delete …?" goes with the rows that it is about.
    return withdrawPrompt
  }, [])

  // A link puts its server in front before it is connected. What nobody could tell then is asked for once it is.
  const { connectionId } = useShownTab()
  const tryAgain = useEffectEvent(() => void (list.error && reload()))
  useEffect(
    () =>
      brondalOn('connection.stateChanged', ({ connectionId: id, state }) => {
        if (id === connectionId && state === 'connected') tryAgain()
      }),
    [connectionId],
  )

  return { ...list, isBusy, setError, reload, takeAway, whileBusy }
}
