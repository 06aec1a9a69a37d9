import type { Attached, DevToolsSession } from './devtools.ts'

const FRAMES = {
  autoAttach: true,
  waitForDebuggerOnStart: false,
  flatten: true,
  filter: [{ type: 'iframe' }],
}

/** Embedded frames of other sites live apart from their page, whose scripts do not reach them. They get this one. */
export function runInForeignFrames(source: string, session: DevToolsSession): void {
  session.on('Target.attachedToTarget', ({ session: frame }: Attached) => {
    const script = { source, runImmediately: true }
    // A frame may have gone by now.
    frame.command('Page.enable').catch(() => {})
    frame.command('Page.addScriptToEvaluateOnNewDocument', script).catch(() => {})
    runInForeignFrames(source, frame)
  })
  session.command('Target.setAutoAttach', FRAMES).catch(() => {})
}
