import { enableCompileCache } from 'node:module'
import { join } from 'node:path'
import { setImmediate as othersAct } from 'node:timers/promises'

// Unless whoever starts us has named a folder for it. In the temporary one of Linux, other users of the computer can put
// scripts of theirs.
const compiled = join(import.meta.dirname, '../../../node_modules/.cache/compiled')
enableCompileCache(process.platform === 'linux' ? compiled : undefined)

const { crashReporterCallbackPayload } = await import('./reports/crash/command-line.ts')
const { becomeTheOneInstance, prepareProcess } = await import('./startup/instance.ts')
const { endFailedStart } = await import('./startup/process-errors.ts')
try {
  prepareProcess()
  const start = await chooseStart()
  await start()
} catch (error) {
  await endFailedStart(error)
}

/** What this start of the program is for. Each kind loads its own code, and nothing of the others. */
async function chooseStart(): Promise<() => Promise<void>> {
  const crash = crashReporterCallbackPayload()
  if (crash) return () => tellOfCrash(crash)
  // Chromium takes longest to start, so it comes first, and everything else is loaded meanwhile.
  return (await becomeTheOneInstance()) ? startApplication : handOver
}

async function startApplication(): Promise<void> {
  // Loading lets nothing else happen, and Chromium is only about to start.
  await othersAct()
  const { openApplication } = await import('./startup/ready.ts')
  await openApplication()
}

async function handOver(): Promise<void> {
  const { leaveToRunningInstance } = await import('./startup/second-start.ts')
  await leaveToRunningInstance()
}

async function tellOfCrash(callback: string[]): Promise<void> {
  const { handleCrashReporterCallback } = await import('./reports/crash/crash-start.ts')
  await handleCrashReporterCallback(callback)
}
