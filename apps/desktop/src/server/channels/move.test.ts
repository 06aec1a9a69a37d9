import type { MoveChannelsRequest } from '@brondal/shared/channels/records.ts'
import { expect, test } from 'vitest'
import { openServerOperations, refusal } from '../testing.ts'
import { moveChannels } from './move.ts'

// 1, 2, 3, 4 and 5 stand below each other, 30 and 31 inside of 3, 300 inside of 30.
const CHANNELS = [
  ...['0', '1', '2', '3', '4'].map((order, index) => ({ cid: String(index + 1), cpid: '0', order })),
  { cid: '30', cpid: '3', order: '0' },
  { cid: '31', cpid: '3', order: '30' },
  { cid: '300', cpid: '30', order: '0' },
]

test.each<{ move: number[]; mode: MoveChannelsRequest['mode']; target: number; sends: string[] }>([
  {
    move: [4, 1, 4, 2],
    mode: 'after',
    target: 3,
    sends: ['4 in 0 after 3', '1 in 0 after 4', '2 in 0 after 1'],
  },
  { move: [5], mode: 'before', target: 1, sends: ['5 in 0 after 0'] },
  { move: [5], mode: 'before', target: 3, sends: ['5 in 0 after 2'] },
  // The channel above the target moves itself.
  { move: [2], mode: 'before', target: 3, sends: ['2 in 0 after 1'] },
  {
    move: [5, 3, 2],
    mode: 'before',
    target: 4,
    sends: ['5 in 0 after 1', '3 in 0 after 5', '2 in 0 after 3'],
  },
  { move: [2, 1], mode: 'child', target: 30, sends: ['2 in 30 after 0', '1 in 30 after 2'] },
  { move: [30, 3, 300, 4], mode: 'after', target: 5, sends: ['3 in 0 after 5', '4 in 0 after 3'] },
  { move: [3], mode: 'child', target: 300, sends: [] },
  { move: [31], mode: 'after', target: 31, sends: [] },
])('moving $move $mode $target', async ({ move, mode, target, sends }) => {
  const { session, lines, addChannels } = openServerOperations()
  addChannels(...CHANNELS)
  await moveChannels(session, {
    channelIds: move.map((id) => `ch-${id}`),
    targetChannelId: `ch-${target}`,
    mode,
  })
  const sent = lines.map((line) =>
    line.replace(/channelmove cid=(\d+) cpid=(\d+) order=(\d+)/, '$1 in $2 after $3'),
  )
  expect(sent).toEqual(sends)
})

test('a channel that stands there already does not stop the others, a refusal does', async () => {
  const { session, lines, addChannels } = openServerOperations((line) => {
    if (line.includes(' cid=2 ')) return refusal(1283, 'no modifications')
    return line.includes(' cid=4 ') ? refusal(2568, 'insufficient client permissions') : []
  })
  addChannels(...CHANNELS)
  const moving = (targetChannelId: string) =>
    moveChannels(session, { channelIds: ['ch-2', 'ch-4', 'ch-5'], targetChannelId, mode: 'after' })
  await expect(moving('ch-1')).rejects.toThrow('insufficient')
  expect(lines).toHaveLength(2)
  await expect(moving('ch-9')).rejects.toThrow('Ziel-Channel nicht gefunden')
  await expect(moving('u-1')).rejects.toThrow('Ungültiger Ziel-Channel')
})
