import { spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import type { OpenTray, Tray, TrayLook } from './contract.ts'
import { rgbaToPng } from './png.ts'

type Given = [look: TrayLook, events: Parameters<OpenTray>[2]]

/** What has changed of the look, as one line of base64 around JSON. Whatever is missing stays. */
type Change = {
  tooltip?: string
  /** A PNG file, in base64. */
  image?: string
  /** Nothing stands for a separator. */
  entries?: ({ label: string; isEnabled: boolean } | null)[]
}

/**
 * A tray in a program of its own, which reads a `Change` a line. It writes "ready" when the icon is there, then
 * "clicked", or the place of the entry that was chosen. It ends when there is nothing more to read.
 */
export async function runTrayProgram(
  [program, ...args]: [string, ...string[]],
  [first, events]: Given,
): Promise<Tray> {
  const child = spawn(program, args, { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true })
  const ready = Promise.withResolvers<void>()
  let look: TrayLook = { tooltip: '', images: [], entries: [] }

  function show(next: TrayLook) {
    const change: Change = {}
    if (next.tooltip !== look.tooltip) change.tooltip = next.tooltip
    if (next.images !== look.images) change.image = pngOf(next)
    const entries = describeEntries(next)
    if (JSON.stringify(entries) !== JSON.stringify(describeEntries(look))) change.entries = entries
    look = next
    if (Object.keys(change).length === 0) return
    child.stdin.write(`${Buffer.from(JSON.stringify(change)).toString('base64')}\n`)
  }

  createInterface({ input: child.stdout }).on('line', (line) => {
    if (line === 'ready') return ready.resolve()
    if (line === 'clicked') return events.clicked()
    const entry = look.entries[Number(line)]
    if (entry && entry !== 'separator' && entry.isEnabled) entry.choose()
  })
  // It may end while we write. Its end is noticed below.
  child.stdin.on('error', () => {})
  child.on('error', ready.reject)
  child.on('exit', (code) => {
    ready.reject(new Error(`${program} has ended (${code}).`))
    events.seen(false)
  })
  show(first)
  await ready.promise
  events.seen(true)
  return { show, close: () => void child.stdin.end() }
}

const describeEntries = ({ entries }: TrayLook): Change['entries'] =>
  entries.map((entry) => (entry === 'separator' ? null : { label: entry.label, isEnabled: entry.isEnabled }))

/** The system makes it smaller where it has to. */
function pngOf({ images }: TrayLook): string {
  const { size, rgba } = images.reduce((one, other) => (other.size > one.size ? other : one))
  return rgbaToPng(size, size, rgba).toString('base64')
}
