import { outlastFaults } from '@brondal/threads/outlast-faults.ts'

/** Whoever has used nohup wants the server to outlast the terminal, and Node.js takes back what that has set. */
const endsWithTerminal = process.stdout.isTTY
if (!endsWithTerminal) process.on('SIGHUP', () => {})

/** For whoever starts a server. */
export const HOW_TO_END = `${endsWithTerminal ? 'Ctrl+C' : `kill ${process.pid}`} ends it.`

/** And for nothing else: no fault ends it before. A shell may ask more than once, and that cuts nothing short. */
export function endWhenAsked(close: () => Promise<void>): void {
  let isAsked = false
  const stopOutlasting = outlastFaults((fault) => console.error(`The server goes on after a fault: ${fault}`))
  for (const signal of ['SIGINT', 'SIGTERM', ...(endsWithTerminal ? ['SIGHUP'] : [])]) {
    process.on(signal, async () => {
      if (isAsked) return
      isAsked = true
      stopOutlasting()
      await close()
      process.exit()
    })
  }
}
