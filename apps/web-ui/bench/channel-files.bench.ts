import { openBuiltPage } from '../src/testing/built-page.ts'

const FILES = 5_000
const ROUNDS = 8

/** A channel with many files: a folder that people open, and a letter that they type to find one. */
export default async function measure() {
  const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
  const window = await openBuiltPage('channel-files?channelId=ch-1&channelName=Lobby&connectionId=home', {
    'connection.listTabs': { activeConnectionId: 'home', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': null,
    'chat.getMessages': [],
    'app.getFolder': '/home/ada',
    'connection.listChannelFiles': Array.from({ length: FILES }, (_, index) => ({
      name: `Picture ${(index * 7919) % FILES}.${index % 3 ? 'jpg' : 'zip'}`,
      size: index * 1000,
      type: index % 50 ? 'file' : 'directory',
      path: '/',
      datetime: 1_700_000_000 + index,
    })),
  })
  try {
    await window.page.waitForSelector('[data-tile]')
    const openings: number[] = []
    for (let round = 0; round < ROUNDS; round++)
      openings.push(await window.page.evaluate(openFolder, `/${round}`))
    await window.page.click('[data-icon="search"]')
    const letters: number[] = []
    for (let round = 0; round < ROUNDS; round++)
      letters.push(await window.page.evaluate(typeLetter, String(round)))
    // The machine does other things too.
    return [
      { name: 'a folder of 5,000 files, drawn', value: Math.min(...openings), unit: 'ms', aim: 'under 60' },
      { name: 'a letter typed into its search', value: Math.min(...letters), unit: 'ms', aim: 'under 16' },
    ]
  } finally {
    await window.close()
  }
}

/** Runs in the page. Counts from the moment when the list has come. */
async function openFolder(path: string): Promise<number> {
  const bridge = window.brondal!
  const { invoke } = bridge
  let cameAt = 0
  bridge.invoke = async (name, ...asked) => {
    const answer = await invoke(name, ...asked)
    if (name === 'connection.listChannelFiles') cameAt = performance.now()
    return answer
  }
  const field = document.querySelector<HTMLInputElement>('.path')!
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, path)
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  while (!cameAt || !document.querySelector('[data-tile]'))
    await new Promise((resolve) => requestAnimationFrame(resolve))
  // Until it can be seen.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  bridge.invoke = invoke
  return performance.now() - cameAt
}

/** Runs in the page. Counts until everything has its place. */
function typeLetter(letter: string): number {
  const field = document.querySelector<HTMLInputElement>('[type="search"]')!
  const start = performance.now()
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, letter)
  field.dispatchEvent(new Event('input', { bubbles: true }))
  document.body.getBoundingClientRect()
  return performance.now() - start
}
