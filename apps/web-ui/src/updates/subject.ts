import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { startAnswer } from '../first-run/start-question.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { Subject } from '../store/subject.ts'

/** New versions of the client. */
export const updates: Subject<object> = {
  windows: {
    updater: {
      exact: true,
      load: async () => (await import('./ClientUpdaterWindow.tsx')).ClientUpdaterWindow,
    },
  },

  started() {
    if (isMainWindow() && isServed('updater.offer')) offerUpdate().catch(console.error)
  },
}

/** It would cover what new people are asked. */
async function offerUpdate() {
  await startAnswer()
  await brondalInvoke('updater.offer')
}
