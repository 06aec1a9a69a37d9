/*
 * Measures the tree window with 2,000 channels and 10,000 people: the first drawing, one talk
 * lamp, a fast scroll and a dragged lamp colour. Tree changes are described out here and sent into
 * the page, where functions take the time and hand back numbers. The steps build on each other:
 * the last reload leaves the page with the first tree, and the lamp changes, the scrolls and the
 * dragging go on from there. The large server made here also serves some of the other benches.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import {
  describeTreeChange,
  type HeldTrees,
  type TreeChange,
} from '@brondal/shared/channel-tree/tree-event.ts'
import { openBuiltPage } from '../src/testing/built-page.ts'

const CHANNELS = 2_000
const CLIENTS = 10_000
const STARTS = 5
const LAMPS = 40
const FRAMES = 100
const PIXELS_PER_FRAME = 400
const SCROLLS = 8
/** For a second, as often as the settings store what is dragged. */
const DRAGS = { steps: 20, everyMs: 50 }

/** The tree of a large server: what people wait for, and what they would see stutter. */
export default async function measure() {
  const connections = [{ id: 'large', label: 'Large', address: 'large.example', state: 'connected' }]
  const window = await openBuiltPage('channel-tree', {
    'connection.listTabs': { activeConnectionId: 'large', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': null,
    'connection.selectNode': 'server-root',
    'chat.getMessages': [],
  })
  try {
    const told: HeldTrees = new Map()
    let tree = largeServer()
    // Reads `tree` when it is called, so the new tree must be assigned first. `told` carries over
    // from call to call, and the changes must be sent in the same order.
    const arrive = () => describeTreeChange(told, 'large', tree)
    const first = arrive()
    // The machine does other things too: the best rounds show what the tree itself takes.
    const firstTrees: number[] = []
    for (let start = 0; start < STARTS; start++) {
      // A reload empties the page's tree again, as `getTree` answers with none. So the same first
      // change can be sent each time.
      await window.page.reload()
      await window.page.waitForSelector('.channel-tree-window')
      firstTrees.push(await window.page.evaluate(drawFirstTree, first))
    }
    const changes = Array.from({ length: LAMPS }, (_, time) => {
      // Even times switch the lamp on and odd ones off, so no change is without effect.
      tree = withFirstLamp(tree, time % 2 === 0)
      return arrive()
    })
    const lamps = await window.page.evaluate(switchLamps, changes)
    const longestFrames: number[] = []
    for (let scroll = 0; scroll < SCROLLS; scroll++) {
      // Goes on from where the last scroll ended: 100 frames of 400 pixels are 40,000 pixels a
      // scroll.
      longestFrames.push(await window.page.evaluate(scrollDown, FRAMES, PIXELS_PER_FRAME))
    }
    const draggedColor = await window.page.evaluate(dragLampColor, DRAGS)
    return [
      { name: 'the first drawn tree', value: Math.min(...firstTrees), unit: 'ms', aim: 'under 200' },
      { name: 'one talk lamp', value: lamps.median, unit: 'ms', aim: 'under 8' },
      { name: 'rows drawn for it', value: lamps.rows, unit: 'rows', aim: '1' },
      {
        name: 'the longest frame of a fast scroll',
        value: Math.min(...longestFrames),
        unit: 'ms',
        aim: 'under 32',
      },
      {
        name: 'the longest frame while people drag a lamp colour',
        value: draggedColor,
        unit: 'ms',
        aim: 'under 32',
      },
    ]
  } finally {
    await window.close()
  }
}

async function drawFirstTree(change: TreeChange): Promise<number> {
  const start = performance.now()
  window.mainProcess.emit('connection.treeChanged', change)
  await new Promise(requestAnimationFrame)
  // The next task after a frame's callbacks comes when the frame is drawn.
  await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - start
}

async function switchLamps(changes: TreeChange[]) {
  const drawn = new Set<Element | null>()
  // Its callback does nothing, since the loop takes the records itself after each change.
  const watcher = new MutationObserver(() => {})
  const list = document.querySelector('[role="tree"]')!
  watcher.observe(list, { subtree: true, childList: true, attributes: true })

  const took: number[] = []
  for (const change of changes) {
    const start = performance.now()
    window.mainProcess.emit('connection.treeChanged', change)
    // Lets work that the event has queued as microtasks run before the layout is forced and the
    // time taken.
    await Promise.resolve()
    list.getBoundingClientRect()
    took.push(performance.now() - start)
    for (const { target } of watcher.takeRecords())
      drawn.add((target as Element).closest('[role="treeitem"]'))
    await new Promise(requestAnimationFrame)
  }
  watcher.disconnect()
  // The length must be even to give a whole index: of 40 sorted times it takes index 20, the upper
  // of the two middle ones.
  return { median: took.sort((a, b) => a - b)[changes.length / 2]!, rows: drawn.size }
}

async function scrollDown(frames: number, pixelsPerFrame: number): Promise<number> {
  const scroller = document.querySelector('[role="tree"]')!.parentElement!
  let longest = 0
  // Resolves with the timestamp of the frame, so the difference between two of them is the length
  // of a frame.
  let last = await new Promise(requestAnimationFrame)
  for (let frame = 0; frame < frames; frame++) {
    scroller.scrollTop += pixelsPerFrame
    const now = await new Promise(requestAnimationFrame)
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

/** In another window of the same pages, from which this one hears. */
async function dragLampColor({ steps, everyMs }: typeof DRAGS): Promise<number> {
  // A `storage` event reaches other documents of the same origin but not the one that writes.
  // Writing through the storage of an embedded frame lets this page hear it.
  const { localStorage } = document.body.appendChild(document.createElement('iframe')).contentWindow!
  let step = 0
  const dragging = setInterval(() => {
    step += 1
    // Step 1 gives #010203 and step 20 gives #14283c, so each write differs from the last one.
    const color = `#${(step * 0x01_02_03).toString(16).padStart(6, '0')}`
    localStorage.setItem('brondal.settings.appearance.talkGlowColor', color)
  }, everyMs)
  let longest = 0
  let last = await new Promise(requestAnimationFrame)
  while (step < steps) {
    const now = await new Promise(requestAnimationFrame)
    longest = Math.max(longest, now - last)
    last = now
  }
  clearInterval(dragging)
  return longest
}

/** As the main process builds it: all others stay the same objects. */
function withFirstLamp([server]: TreeNode[], isTalking: boolean): TreeNode[] {
  const [channel, ...channels] = server!.children!
  const [person, ...people] = channel!.children!
  const talker = { ...person!, flags: isTalking ? ['talking'] : [] }
  return [{ ...server!, children: [{ ...channel!, children: [talker, ...people] }, ...channels] }]
}

export function largeServer(): TreeNode[] {
  // Must be a whole number, here 5, as it is the length of each channel's list.
  const perChannel = CLIENTS / CHANNELS
  const channels = Array.from({ length: CHANNELS }, (_, channel): TreeNode => {
    const id = `ch-${channel + 1}`
    const children = Array.from({ length: perChannel }, (_, place): TreeNode => {
      // Counts from 1 across all channels: the first person of the second channel is 1 * 5 + 0 + 1
      // = 6.
      const clid = channel * perChannel + place + 1
      const nickname = `Person ${clid}`
      return {
        id: `u-${clid}`,
        type: 'user',
        name: nickname,
        parentId: id,
        flags: [],
        meta: { clid, uid: `${clid}=`, nickname, country: 'DE', serverGroups: ['6', '7'], trailingIcons: [] },
      }
    })
    return { id, type: 'channel', name: `Channel ${channel + 1}`, parentId: 'server-root', children }
  })
  return [{ id: 'server-root', type: 'server', name: 'Large', parentId: null, children: channels }]
}
