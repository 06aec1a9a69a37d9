import { openBuiltPage } from '../src/testing/built-page.ts'

const PEOPLE = 2_000
const OPENINGS = 8

/** The list of everybody who has ever been to a large server, from the click in the menu on. */
export default async function measure() {
  const connections = [{ id: 'large', label: 'Large', address: 'large.example', state: 'connected' }]
  const window = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'large', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': null,
    'connection.selectNode': 'server-root',
    'chat.getMessages': [],
    'connection.listClientDb': Array.from({ length: PEOPLE }, (_, index) => ({
      clientDatabaseId: index + 1,
      nickname: `Person ${index + 1}`,
      uniqueId: `person-${index + 1}=`,
      created: 1_600_000_000 + index,
      lastConnected: 1_700_000_000 + index,
      totalConnections: index,
      lastIp: '10.0.0.1',
    })),
  })
  try {
    const openings: number[] = []
    for (let opening = 0; opening < OPENINGS; opening++) {
      const menu = await window.page.waitForSelector('[data-menu="permissions"]')
      await menu!.click()
      await window.page.waitForSelector('[role="menu"] button')
      openings.push(await window.page.evaluate(openPeople))
      await window.page.keyboard.press('Escape')
      await window.page.waitForSelector('dialog', { hidden: true })
    }
    // The machine does other things too.
    return [{ name: 'the client database', value: Math.min(...openings), unit: 'ms', aim: 'under 100' }]
  } finally {
    await window.close()
  }
}

/** Runs in the page. The list is the only entry that the main process serves. */
async function openPeople(): Promise<number> {
  const start = performance.now()
  document.querySelector<HTMLElement>('[role="menu"] button')!.click()
  while (!document.querySelector('dialog [data-row]'))
    await new Promise((resolve) => requestAnimationFrame(resolve))
  // Until it can be seen.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  return performance.now() - start
}
