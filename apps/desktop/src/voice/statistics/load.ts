/*
 * Measures delays of the event loop and processor use between two samples. The measuring starts
 * with measureLoad, and each sample reads the delays, clears them and compares the processor times
 * with those of the sample before. The shares of the application's own processes are asked for
 * last.
 */
import { cpus } from 'node:os'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { app } from '@brondal/shell/app.ts'

const LOOP_RESOLUTION_MS = 20

/** Delays in milliseconds, and percent: of all cores for the system, else of one. */
export type Load = Record<'loopP99' | 'loopMax' | 'cpuSys' | 'cpuMain' | 'cpuRenderer' | 'cpuGpu', number>

/** Measures how busy the computer and the application are, from one sample to the next. */
export function measureLoad() {
  const histogram = monitorEventLoopDelay({ resolution: LOOP_RESOLUTION_MS })
  histogram.enable()
  let lastCpu = systemCpu()
  app.getAppMetrics().catch(() => {})

  return {
    async sampleLoad(): Promise<Load> {
      const loopP99 = delayOf(histogram.percentile(99))
      const loopMax = delayOf(histogram.max)
      // Without this, one long delay would show as the maximum in every later sample.
      histogram.reset()
      const cpu = systemCpu()
      const cpuSys = busyPercent(lastCpu, cpu)
      lastCpu = cpu
      return { loopP99, loopMax, cpuSys, ...(await processCpu()) }
    },
    end: () => void histogram.disable(),
  }
}

function delayOf(nanoseconds: number): number {
  // The measured value includes the 20 ms between checks: 35 ms gives a delay of 15, and anything
  // below 20 gives 0.
  return Math.max(0, Math.round(nanoseconds / 1_000_000 - LOOP_RESOLUTION_MS))
}

type SystemCpu = { idle: number; total: number }

function systemCpu(): SystemCpu {
  // These times only ever add up, so a single reading says little and callers compare two.
  const times = cpus().map((core) => core.times)
  return {
    idle: times.reduce((sum, { idle }) => sum + idle, 0),
    total: times.flatMap((core) => Object.values(core)).reduce((sum, time) => sum + time, 0),
  }
}

function busyPercent(last: SystemCpu, now: SystemCpu): number {
  const total = now.total - last.total
  // If the total grew by 1000 and idle by 250, the cores were 75 percent busy. No growth gives 0
  // and avoids a division by zero.
  return total > 0 ? Math.round(100 * (1 - (now.idle - last.idle) / total)) : 0
}

async function processCpu(): Promise<Pick<Load, 'cpuMain' | 'cpuRenderer' | 'cpuGpu'>> {
  // A failure gives an empty list and so zeros, and the other measurements are still returned.
  const metrics = await app.getAppMetrics().catch(() => [])
  // Processes of one type are added up, so two pages at 60 and 70 give 130.
  const sumOf = (wanted: string) =>
    Math.round(metrics.reduce((sum, { type, cpuPercent }) => sum + (type === wanted ? cpuPercent : 0), 0))
  return { cpuMain: sumOf('main'), cpuRenderer: sumOf('page'), cpuGpu: sumOf('gpu') }
}
