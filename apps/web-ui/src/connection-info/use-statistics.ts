import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useEffectEvent, useState } from 'react'

const EVERY_MS = 2000
/** Two minutes. */
const MOST_SAMPLES = 60

export type ConnectionTrendSample = { ping: number; loss: number }

type Statistics<Info> = {
  /** The last that came. */
  info?: Info
  /** Why the last question has brought nothing. */
  error: string
  samples: ConnectionTrendSample[]
}

/** Asks for figures again and again, as long as the dialog is there. `ask` answers null where there are none. */
export function useStatistics<Info>(
  ask: () => Promise<Info | null>,
  sampleOf: (info: Info) => ConnectionTrendSample,
  noData = '',
): Statistics<Info> {
  const [statistics, setStatistics] = useState<Statistics<Info>>({ error: '', samples: [] })
  const read = useEffectEvent(ask)
  const take = useEffectEvent((info: Info | null) =>
    setStatistics((before) => {
      if (info === null) return before.info ? before : { ...before, error: noData }
      return { info, error: '', samples: [...before.samples, sampleOf(info)].slice(-MOST_SAMPLES) }
    }),
  )

  useEffect(() => {
    let isThere = true
    let isAsking = false
    async function poll() {
      // Several questions would get the same answer, and the chart would show it as often.
      if (isAsking) return
      isAsking = true
      try {
        const info = await read()
        if (isThere) take(info)
      } catch (error) {
        if (isThere) setStatistics((before) => ({ ...before, error: errorText(error) }))
      }
      isAsking = false
    }
    poll()
    const timer = setInterval(poll, EVERY_MS)
    return () => {
      isThere = false
      clearInterval(timer)
    }
  }, [])

  return statistics
}
