import { useEffect, useRef, useState } from 'react'

const HAND_ON_EVERY_MS = 50

/**
 * For sliders and colour fields, which report each step. People see it at once. `keep`, which stores or sends, gets the
 * newest value at most every 50 ms, and always the last one. If it takes its time, people go on seeing what they chose.
 */
export function useDragged<Value>(kept: Value, keep: (value: Value) => unknown) {
  const [step, setStep] = useState<{ value: Value }>()
  const waiting = useRef<() => unknown>(undefined)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  async function handOn() {
    clearTimeout(timer.current)
    timer.current = undefined
    const { current } = waiting
    waiting.current = undefined
    await current?.()
  }

  useEffect(() => {
    window.addEventListener('pagehide', handOn)
    return () => {
      window.removeEventListener('pagehide', handOn)
      handOn()
    }
  }, [])

  function dragTo(value: Value) {
    const latest = { value }
    setStep(latest)
    waiting.current = async () => {
      try {
        await keep(value)
      } finally {
        setStep((shown) => (shown === latest ? undefined : shown))
      }
    }
    timer.current ??= setTimeout(handOn, HAND_ON_EVERY_MS)
  }

  return [step ? step.value : kept, dragTo] as const
}
