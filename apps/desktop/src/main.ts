import { enableCompileCache } from 'node:module'
import { setImmediate as othersAct } from 'node:timers/promises'

enableCompileCache()

// Chromium takes longest to start, so it comes first, and everything else is loaded meanwhile.
const { becomeTheOneInstance } = await import('./startup/instance.ts')
const { endFailedStart } = await import('./startup/process-errors.ts')
try {
  if (await becomeTheOneInstance()) {
    // Loading lets nothing else happen, and Chromium is only about to start.
    await othersAct()
    const { openApplication } = await import('./startup/ready.ts')
    await openApplication()
  } else {
    const { leaveToRunningInstance } = await import('./startup/second-start.ts')
    await leaveToRunningInstance()
  }
} catch (error) {
  await endFailedStart(error)
}
