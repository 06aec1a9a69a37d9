import { expect, test } from 'vitest'
import type { TreeNode } from './records.ts'
import { describeTreeChange, type HeldTrees, restoreTree } from './tree-event.ts'

const channel = (id: string, name = id): TreeNode =>
  ({ id, name, type: 'channel', parentId: null }) as TreeNode
const lobby = channel('ch-1')

test('a page follows the trees of its servers, also when it loads anew', () => {
  const told: HeldTrees = new Map()
  const page: HeldTrees = new Map()
  const tell = (connectionId: string, tree: TreeNode[]) => describeTreeChange(told, connectionId, tree)

  expect(restoreTree(page, tell('a', [lobby]))).toEqual([lobby])
  expect(restoreTree(page, tell('b', [channel('ch-9')]))).toEqual([channel('ch-9')])
  const grown = restoreTree(page, tell('a', [lobby, channel('ch-2')]))
  expect(grown).toEqual([lobby, channel('ch-2')])
  expect(restoreTree(page, tell('a', []))).toEqual([])
  expect(restoreTree(page, tell('a', [lobby]))).toEqual([lobby])

  const underway = tell('a', [channel('ch-1', 'Renamed')])
  page.clear()
  expect(restoreTree(page, underway)).toBeUndefined()
  told.clear()
  expect(restoreTree(page, tell('a', [lobby]))).toEqual([lobby])
})
