import { openBuiltPage } from '../src/testing/built-page.ts'

const BOOKMARKS = 1_000
const KEYS = 'server 99'
const ROUNDS = 9

/** From a key typed into the search of many bookmarks until people see what it finds. */
export default async function measure() {
  const window = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: null, connections: [] },
    'connection.getState': 'disconnected',
    'identities.list': [],
    'bookmarks.list': Array.from({ length: BOOKMARKS }, (_, at) => ({
      id: `${at}`,
      label: `Server ${at}`,
      address: `${at}.example`,
      nickname: 'Ada',
    })),
  })
  try {
    await window.page.waitForSelector('.menu-bar')
    await window.page.keyboard.down('Control')
    await window.page.keyboard.press('b')
    await window.page.keyboard.up('Control')
    await window.page.waitForSelector('.entry-list input:focus')
    const took = await window.page.evaluate(typeKeys, KEYS, ROUNDS)
    return [{ name: 'a key in the search of 1,000 bookmarks', value: took, unit: 'ms', aim: 'under 16' }]
  } finally {
    await window.close()
  }
}

/** Answers how long the slowest key takes. */
async function typeKeys(keys: string, rounds: number): Promise<number> {
  const field = document.querySelector<HTMLInputElement>('.entry-list input')!
  const took: number[] = Array(keys.length).fill(Number.POSITIVE_INFINITY)
  for (let round = 0; round < rounds; round++) {
    field.select()
    for (const [at, key] of [...keys].entries()) {
      const start = performance.now()
      document.execCommand('insertText', false, key)
      document.querySelector('.entry-list')!.getBoundingClientRect()
      // The machine does other things too.
      took[at] = Math.min(took[at]!, performance.now() - start)
      await new Promise(requestAnimationFrame)
    }
  }
  return Math.max(...took)
}
