/*
 * Checks that a page recovers when one change to the tree gets lost. The main process is played by
 * `describeTreeChange` with its own record of what the page holds, so a change that is made but
 * not told leaves the two apart, and the next one can't be applied.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import {
  describeTreeChange,
  type HeldTrees,
  type TreeChange,
} from '@brondal/shared/channel-tree/tree-event.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import { onTreeChanged } from './tree-events.ts'

test('a page that has missed a change asks for the whole tree, and follows from there', async () => {
  const told: HeldTrees = new Map()
  let current: TreeNode[] = []
  let tell!: (change: TreeChange) => void
  const api = {
    invoke: vi.fn(async () => current),
    send: () => told.clear(),
    on(_name: string, listener: (payload: never) => void) {
      tell = listener as typeof tell
      return () => {}
    },
    getPathForFile: () => '',
    language: 'de' as const,
    pictureKey: '',
    served: [],
  }
  const heard: (string | undefined)[] = []
  onTreeChanged(api, ({ tree }) => heard.push(tree[0]?.name))
  const change = (name: string) => {
    current = [{ id: 'server-root', type: 'server', name, parentId: null }]
    return describeTreeChange(told, 'home', current)
  }

  tell(change('first'))
  change('lost on the way')
  // Both are made before the page hears either, so both build on a tree that it lacks. The second
  // arrives while the request is underway and starts no other: the answer already carries the
  // fourth name.
  const underway = [change('third'), change('fourth')]
  for (const late of underway) tell(late)
  await soon(() => expect(heard).toEqual(['first', 'fourth']))
  expect(api.invoke).toHaveBeenCalledExactlyOnceWith('connection.getTree', undefined, 'home')

  tell(change('fifth'))
  expect(heard.at(-1)).toBe('fifth')
})
