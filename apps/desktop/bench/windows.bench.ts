/*
 * Times how long the connect and settings windows take from the request to their first drawing,
 * and reports the median of each in milliseconds. One running app serves all rounds, and each
 * window is closed before the next one is asked for.
 */
import type { Page } from 'puppeteer-core'
import { type RunningApp, startApp } from '../src/testing/app-driver.ts'
import { firstDrawn } from './first-drawn.ts'

const OPENINGS = 9

/** From the click in the main window until people see what they asked for. */
export default async function measure() {
  const app = await startApp()
  try {
    // Waits for the main window first, so that the app's own start does not count in the first
    // round.
    await firstDrawn(app.page)
    const connect: number[] = []
    const settings: number[] = []
    for (let opening = 0; opening < OPENINGS; opening++) {
      connect.push(await openWindow(app, 'connect', 'app.openConnectWindow'))
      settings.push(await openWindow(app, 'settings', 'app.openSettingsWindow'))
    }
    return [
      {
        name: 'the connect window until it is drawn',
        value: median(connect),
        unit: 'ms',
        aim: '300 or less',
      },
      { name: 'the settings window', value: median(settings), unit: 'ms', aim: '300 or less' },
    ]
  } finally {
    await app.close()
  }
}

async function openWindow({ page, pageOf }: RunningApp, route: string, request: string): Promise<number> {
  const begin = Date.now()
  // `void` drops the promise of the request, so the clock does not depend on its reply.
  await page.evaluate(`void brondal.invoke('${request}')`)
  const window: Page = await pageOf(route)
  const drawnAt = await firstDrawn(window)
  await window.close()
  return drawnAt - begin
}

function median(values: number[]): number {
  // With nine values the index is floor(4.5) = 4, the fifth smallest, so one slow opening hardly
  // matters.
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}
