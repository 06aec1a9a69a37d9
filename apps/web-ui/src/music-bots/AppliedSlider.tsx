import { useEffect, useEffectEvent, useRef, useState } from 'react'

type Choice = { value: number; subject: unknown }

/**
 * A slider for what everybody hears: it counts where people let go of it, or where the keys have led. They see what they
 * chose until `onApply` has its answer, and from then on what holds.
 */
export function AppliedSlider({
  label,
  subject,
  max,
  step = 1,
  value,
  textOf,
  onMove,
  onApply,
}: {
  label: string
  /** What was chosen for one means nothing for the next. */
  subject?: unknown
  max: number
  step?: number
  value: number
  /** What stands at a place, in words. */
  textOf(value: number): string
  /** Hears what people see, undefined for what holds. */
  onMove?(value: number | undefined): void
  onApply(value: number): Promise<unknown>
}) {
  const slider = useRef<HTMLInputElement>(null)
  const [choice, setChoice] = useState<Choice>()
  const latest = useRef<Choice>(undefined)
  const isApplying = useRef(false)
  const shown = choice?.subject === subject ? (choice?.value ?? value) : value

  function choose(next: Choice | undefined) {
    latest.current = next
    setChoice(next)
    onMove?.(next?.value)
  }

  // Held keys take many steps while the server answers: it hears of the first and of the last.
  const apply = useEffectEvent(async () => {
    if (isApplying.current || latest.current?.subject !== subject) return
    isApplying.current = true
    let applied: Choice | undefined
    while (latest.current && latest.current !== applied) {
      applied = latest.current
      await onApply(applied.value)
    }
    isApplying.current = false
    if (latest.current === applied) choose(undefined)
  })

  // React takes each step of a drag for a change.
  useEffect(() => {
    const element = slider.current!
    element.addEventListener('change', apply)
    return () => element.removeEventListener('change', apply)
  }, [])

  return (
    <input
      ref={slider}
      type="range"
      min={0}
      max={max}
      step={step}
      aria-label={label}
      aria-valuetext={textOf(shown)}
      value={shown}
      onChange={({ target }) => choose({ value: target.valueAsNumber, subject })}
    />
  )
}
