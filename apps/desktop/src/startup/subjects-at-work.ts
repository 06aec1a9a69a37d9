import type { AppServices, ServerSubject } from '../session/subject.ts'

/** Begins what runs by itself, as soon as people see the main window: none of it is worth a later one. */
export function startSubjects(subjects: readonly ServerSubject[], services: AppServices): void {
  const { ending, windows } = services
  windows.main()?.once('ready-to-show', () => {
    if (ending.aborted) return
    for (const { started } of subjects) {
      Promise.try(() => started?.(services, ending)).catch((error) => {
        if (!ending.aborted) console.warn('[main] a subject could not begin its work:', error)
      })
    }
  })
}

/** Whether people let the program end. A question that fails keeps nobody in it. */
export async function mayEnd(subjects: readonly ServerSubject[], services: AppServices): Promise<boolean> {
  const window = services.windows.main()
  if (!window) return true
  for (const { beforeEnd } of subjects) {
    const answer = Promise.try(() => beforeEnd?.(services, window) ?? true)
    if (!(await answer.catch(endsAllTheSame))) return false
  }
  return true
}

function endsAllTheSame(error: unknown): true {
  console.warn('[main] the program ends without a question:', error)
  return true
}
