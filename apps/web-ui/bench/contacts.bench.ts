import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import {
  describeTreeChange,
  type HeldTrees,
  type TreeChange,
} from '@brondal/shared/channel-tree/tree-event.ts'
import { openBuiltPage } from '../src/testing/built-page.ts'
import { largeServer } from './tree.bench.ts'

const CONTACTS = 1_000
const CHANGES = 40
const ROUNDS = 3

/** What the contacts add to the work of the main window whenever somebody comes to a large server, or leaves it. */
export default async function measure() {
  const connections = [{ id: 'large', label: 'Large', address: 'large.example', state: 'connected' }]
  const window = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'large', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': { uniqueId: 'large=', name: 'Large', address: 'large.example' },
    'connection.selectNode': 'server-root',
    'chat.getMessages': [],
  })
  const told: HeldTrees = new Map()
  const changes: TreeChange[] = []
  let tree = largeServer()
  // Every tenth of the people is a contact, and so is every tenth who leaves.
  const contacts = Array.from({ length: CONTACTS }, (_, at) => ({
    uniqueId: `${at * 10 + 1}=`,
    nickname: `Person ${at * 10 + 1}`,
    customName: `Friend ${at}`,
  }))
  changes.push(describeTreeChange(told, 'large', tree))
  for (let place = 0; place < CHANGES / 2; place++) {
    const before = tree
    for (tree of [withoutFirstOf(before, place), before])
      changes.push(describeTreeChange(told, 'large', tree))
  }
  try {
    const took = async (stored: object[]) => {
      await window.page.evaluate(
        (text) => localStorage.setItem('brondal.contacts.v1', text),
        JSON.stringify(stored),
      )
      await window.page.reload()
      await window.page.waitForSelector('main')
      return window.page.evaluate(followChanges, changes)
    }
    // The machine does other things too.
    let [alone, withContacts] = [Infinity, Infinity]
    for (let round = 0; round < ROUNDS; round++) {
      alone = Math.min(alone, await took([]))
      withContacts = Math.min(withContacts, await took(contacts))
    }
    return [
      { name: 'somebody comes or goes', value: alone, unit: 'ms' },
      // Less than two runs differ by counts as nothing.
      {
        name: 'what 1,000 contacts add to it',
        value: Math.max(0, withContacts - alone),
        unit: 'ms',
        aim: 'under 2',
      },
    ]
  } finally {
    await window.close()
  }
}

/** Answers the median. */
async function followChanges(changes: TreeChange[]): Promise<number> {
  const took: number[] = []
  for (const change of changes) {
    const start = performance.now()
    window.mainProcess.emit('connection.treeChanged', change)
    await Promise.resolve()
    document.querySelector('main')!.getBoundingClientRect()
    took.push(performance.now() - start)
    await new Promise(requestAnimationFrame)
  }
  return took.slice(1).sort((a, b) => a - b)[Math.floor(took.length / 2)]!
}

/** As the main process builds it: all others stay the same objects. */
function withoutFirstOf([server]: TreeNode[], place: number): TreeNode[] {
  const channels = server!.children!.map((channel, at) =>
    at === place ? { ...channel, children: channel.children!.slice(1) } : channel,
  )
  return [{ ...server!, children: channels }]
}
