import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { type RunningApp, startApp } from '../src/testing/app-driver.ts'
import { firstDrawn } from './first-drawn.ts'

const OPENINGS = 15
const SETTLED_AFTER_MS = 500
const RULES = Array.from(
  { length: 300 },
  (_, index) =>
    `.part-${index} > .row:hover { border: 1px solid var(--border); border-left: 0; color: rgb(${index % 256} 0 0); margin: 0 4px }`,
).join('\n')

/** How much longer people wait for a window that wears a large theme. */
export default async function measure() {
  const app = await startApp()
  try {
    await mkdir(join(app.folder, 'themes/large'), { recursive: true })
    await writeFile(join(app.folder, 'themes/large/theme.css'), RULES)
    await firstDrawn(app.page)
    const later: number[] = []
    // Taken in turns, both meet the same other work of the machine.
    for (let opening = 0; opening < OPENINGS; opening++) {
      const without = await openWindow(app, '')
      later.push((await openWindow(app, 'large')) - without)
    }
    return [
      {
        name: 'a window with a theme of 300 rules, later by',
        value: median(later),
        unit: 'ms',
        aim: '30 or less',
      },
    ]
  } finally {
    await app.close()
  }
}

async function openWindow({ page, pageOf }: RunningApp, theme: string): Promise<number> {
  await page.evaluate(`brondal.invoke('themes.setActive', '${theme}')`)
  // The windows that are open change first.
  await delay(SETTLED_AFTER_MS)
  const begin = Date.now()
  await page.evaluate(`void brondal.invoke('app.openConnectWindow')`)
  const window = await pageOf('connect')
  const drawnAt = await firstDrawn(window)
  await window.close()
  return drawnAt - begin
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
