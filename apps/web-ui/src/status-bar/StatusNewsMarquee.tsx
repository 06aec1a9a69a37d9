import { useEffect, useRef, useState } from 'react'

const MEASURE_AFTER_MS = 80
const PAUSE_SECONDS = 4
const PIXELS_PER_SECOND = 36

/** A text in one line. One that is too long runs through, with a rest after each pass. */
export function StatusNewsMarquee({ text }: { text: string }) {
  const [seconds, setSeconds] = useState(0)
  const view = useRef<HTMLSpanElement>(null)
  const strip = useRef<HTMLSpanElement>(null)
  const whole = useRef<HTMLSpanElement>(null)

  useEffect(() => {
    // Whoever does not want motion reads the rest in the tooltip.
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
    let timer: ReturnType<typeof setTimeout>
    function measure() {
      const width = view.current!.clientWidth
      const overflow = whole.current!.offsetWidth - width
      setSeconds((before) => (width > 0 ? passSeconds(overflow, before > 0) : before))
    }
    const observer = new ResizeObserver(() => {
      clearTimeout(timer)
      timer = setTimeout(measure, MEASURE_AFTER_MS)
    })
    observer.observe(view.current!)
    return () => {
      observer.disconnect()
      clearTimeout(timer)
    }
  }, [])

  useEffect(() => {
    if (seconds === 0) return
    // The second copy ends where the first one began, so nobody sees the strip jump back.
    const end = 'translateX(-50%)'
    const animation = strip.current!.animate(
      [
        { transform: 'none' },
        { transform: end, offset: seconds / (seconds + PAUSE_SECONDS) },
        { transform: end },
      ],
      { duration: (seconds + PAUSE_SECONDS) * 1000, iterations: Number.POSITIVE_INFINITY },
    )
    return () => animation.cancel()
  }, [seconds])

  return (
    <span ref={view} className="marquee">
      <span ref={whole} className="marquee-measure" aria-hidden="true">
        {text}
      </span>
      <span ref={strip} className={seconds > 0 ? 'marquee-strip' : 'marquee-still'}>
        <span>{text}</span>
        {seconds > 0 && <span aria-hidden="true">{text}</span>}
      </span>
    </span>
  )
}

/** How long a pass takes, or 0 when the text stands still. It takes more to set off than to go on. */
export function passSeconds(overflow: number, isMoving: boolean): number {
  if (overflow <= (isMoving ? 0 : 10)) return 0
  return Math.round(Math.min(48, Math.max(14, overflow / PIXELS_PER_SECOND)))
}
