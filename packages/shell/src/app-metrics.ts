import { commandBrowser } from './chromium/running.ts'

type ProcessMetric = {
  type: 'main' | 'page' | 'gpu' | 'other'
  /** Of one core, since the metrics were last asked for. A process that is new since then counts with 0. */
  cpuPercent: number
}
/** Of Chromium. The browser is one of them, too, and the application's own process is none. */
type ChromiumProcess = { type: string; id: number; cpuTime: number }

const TYPES: Record<string, ProcessMetric['type']> = { renderer: 'page', GPU: 'gpu' }

let last = { at: 0, cpuSeconds: new Map<number, number>() }

/** How much the processes of the application have to do. */
export async function getAppMetrics(): Promise<ProcessMetric[]> {
  const { processInfo } = await commandBrowser<{ processInfo: ChromiumProcess[] }>(
    'SystemInfo.getProcessInfo',
    {},
  )
  const { user, system } = process.cpuUsage()
  const all = [
    { id: process.pid, type: 'main' as const, cpuSeconds: (user + system) / 1_000_000 },
    ...processInfo.map(({ id, type, cpuTime }) => ({
      id,
      type: TYPES[type] ?? ('other' as const),
      cpuSeconds: cpuTime,
    })),
  ]
  const { at, cpuSeconds: before } = last
  last = { at: performance.now(), cpuSeconds: new Map(all.map(({ id, cpuSeconds }) => [id, cpuSeconds])) }
  const seconds = (last.at - at) / 1000
  return all.map(({ id, type, cpuSeconds }) => ({
    type,
    cpuPercent: (100 * (cpuSeconds - (before.get(id) ?? cpuSeconds))) / seconds,
  }))
}
