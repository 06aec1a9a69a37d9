/*
 * Times how long 5,000 public servers take to be drawn after a click on the button in the footer,
 * and to be sorted after one on a column's button. The answer of the main process is canned, so
 * what counts is the work of the page. Each run reloads first and sorts afterwards, and the best
 * of eight is reported.
 */
import { openBuiltPage } from '../src/testing/built-page.ts'

const SERVERS = 5_000
const RUNS = 8

/** The public list, from its data on. */
export default async function measure() {
  // 7,919 and 5,000 share no divisor, so each number from 0 to 4,999 comes once but out of order:
  // index 1 gives 2919, index 2 gives 838.
  const servers = Array.from({ length: SERVERS }, (_, index) => ({
    name: `Server ${(index * 7_919) % SERVERS} für alle`,
    ip: `10.0.${index >> 8}.${index & 255}`,
    port: 9987,
    clients_online: index % 60,
    max_clients: 64,
    has_password: index % 3 === 0,
    can_create_channels: index % 2 === 0,
  }))
  const window = await openBuiltPage('server-list', {
    'connection.listTabs': { activeConnectionId: null, connections: [] },
    'serverList.list': { ok: true, servers },
  })
  try {
    await window.page.waitForSelector('[data-row]')
    const drawn: number[] = []
    const sorted: number[] = []
    for (let run = 0; run < RUNS; run++) {
      drawn.push(await window.page.evaluate(reload))
      sorted.push(await window.page.evaluate(sortByName))
    }
    // The machine does other things too.
    return [
      { name: '5,000 public servers, drawn', value: Math.min(...drawn), unit: 'ms', aim: 'under 100' },
      { name: 'sorted by name', value: Math.min(...sorted), unit: 'ms', aim: 'under 50' },
    ]
  } finally {
    await window.close()
  }
}

/** Both run in the page, until people see what has changed. */
async function reload(): Promise<number> {
  const table = document.querySelector('.table')!
  const start = performance.now()
  document.querySelector<HTMLElement>('footer button')!.click()
  // One frame passes before the first look, as the table may not be busy yet.
  do await new Promise((resolve) => requestAnimationFrame(resolve))
  while (table.getAttribute('aria-busy') === 'true')
  // The timeout set in the frame's callback runs after that frame is drawn.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  return performance.now() - start
}

async function sortByName(): Promise<number> {
  const start = performance.now()
  document.querySelector<HTMLElement>('th button')!.click()
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  return performance.now() - start
}
