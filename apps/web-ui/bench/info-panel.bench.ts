/*
 * Counts how often the details of one selected person are drawn again while 50 other people start
 * and stop talking. All tree changes are described before the page hears of them, starting from
 * one server tree and one map of what has been told. The page gets the first description, then a
 * click on the person opens the details, and after that the drawings are counted in the page. The
 * result is a count and not a time, so the speed of the machine hardly matters.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import {
  describeTreeChange,
  type HeldTrees,
  type TreeChange,
} from '@brondal/shared/channel-tree/tree-event.ts'
import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { openBuiltPage } from '../src/testing/built-page.ts'
import { largeServer } from './tree.bench.ts'

const TALKERS = 50
/** Nobody else there comes from it. */
const COUNTRY = 'FR'

/** What the details of one person cost while many others on a large server talk. */
export default async function measure() {
  const connections = [{ id: 'large', label: 'Large', address: 'large.example', state: 'connected' }]
  const person: UserInfo = {
    id: 'u-1',
    nickname: 'Person 1',
    isOwnClient: false,
    channelName: 'Channel 1',
    ping: 10,
    description: '',
    country: COUNTRY,
    version: '2.0',
    onlineSince: '',
    badges: [],
    serverGroups: [],
    channelGroup: '',
  }
  const window = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'large', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': { uniqueId: 'large=', name: 'Large', address: 'large.example' },
    'connection.selectNode': 'u-1',
    'connection.getUserInfo': person,
    'connection.refreshUserInfo': person,
    'chat.getMessages': [],
  })
  try {
    // Both passes go through this one map, so the changes have to reach the page in the order in
    // which they are described.
    const told: HeldTrees = new Map()
    let tree = largeServer()
    const first = describeTreeChange(told, 'large', tree)
    const lamps: TreeChange[] = []
    for (const flags of [['talking'], []]) {
      // Starts at 1, because channel 0 holds Person 1, whose details are open. With five people in
      // a channel, place 1 is Person 6, and two passes of 50 make 100 changes.
      for (let place = 1; place <= TALKERS; place++) {
        tree = withFlags(tree, place, flags)
        lamps.push(describeTreeChange(told, 'large', tree))
      }
    }
    await window.page.waitForSelector('[role="tree"]')
    await window.page.evaluate(tellTree, first)
    const row = await window.page.waitForSelector('[data-row="2"]')
    await row!.click()
    await window.page.waitForSelector('.info-panel h1::-p-text(Person 1)')
    // Its own answers are there by then.
    await new Promise((resolve) => setTimeout(resolve, 500))
    const drawings = await window.page.evaluate(countDrawings, lamps, COUNTRY)
    return [{ name: `drawn anew while ${TALKERS} others talk`, value: drawings, unit: 'times', aim: '0' }]
  } finally {
    await window.close()
  }
}

const tellTree = (change: TreeChange) => window.mainProcess.emit('connection.treeChanged', change)

/** Runs in the page. Each drawing of the details looks up what the country is called. */
async function countDrawings(changes: TreeChange[], country: string): Promise<number> {
  let drawings = 0
  const { of } = Intl.DisplayNames.prototype
  // Needs an ordinary function and not an arrow, since `this` must be the formatter on which the
  // page calls it. Other codes pass through uncounted.
  Intl.DisplayNames.prototype.of = function (code) {
    if (code === country) drawings += 1
    return of.call(this, code)
  }
  for (const change of changes) {
    window.mainProcess.emit('connection.treeChanged', change)
    // A frame between two changes keeps the page from merging several of them into one drawing.
    await new Promise(requestAnimationFrame)
  }
  return drawings
}

/** Of the first person in one of the channels. All others stay the same objects. */
function withFlags([server]: TreeNode[], place: number, flags: string[]): TreeNode[] {
  const channels = [...server!.children!]
  const [person, ...people] = channels[place]!.children!
  channels[place] = { ...channels[place]!, children: [{ ...person!, flags }, ...people] }
  return [{ ...server!, children: channels }]
}
