// @vitest-environment jsdom
import { DEFAULT_VIEW_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import type { ViewPreferences } from '@brondal/shared/preferences/records.ts'
import { beforeEach, expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { bootstrapViewPreferences, loadViewPreferences, patchViewPreferences } from './view-preferences.ts'

const KEY = 'brd2.view.display'
/**
 * Called without names it gives the plain defaults, which is how a main process looks in which
 * nobody has chosen anything.
 */
const withOff = (...off: (keyof ViewPreferences)[]) => ({
  ...DEFAULT_VIEW_PREFERENCES,
  ...Object.fromEntries(off.map((field) => [field, false])),
})

beforeEach(() => localStorage.clear())

// Only the first row expects a message to the main process: its copy equals the defaults and the
// page's does not. When both differ from the defaults, the main process wins and nothing is sent
// back.
test.each([
  {
    when: 'only the page knows choices',
    page: '{"showStatusBar":false}',
    main: withOff(),
    holds: withOff('showStatusBar'),
    isSent: true,
  },
  {
    when: 'both know choices',
    page: '{"showToolbar":false}',
    main: withOff('showInfoPanel'),
    holds: withOff('showInfoPanel'),
  },
  { when: 'nobody knows any', page: null, main: withOff(), holds: withOff() },
  { when: 'the main process does not answer', page: '{"showToolbar":false}', holds: withOff('showToolbar') },
  { when: 'the page holds nonsense', page: '{', main: withOff('showToolbar'), holds: withOff('showToolbar') },
])('when $when', async ({ page, main, holds, isSent = false }) => {
  const { invoke } = connectBridge(() => main)
  if (page) localStorage.setItem(KEY, page)
  expect(await bootstrapViewPreferences()).toEqual(holds)
  expect(loadViewPreferences()).toEqual(holds)
  expect(invoke.mock.calls.some(([name]) => name === 'app.setViewPreferences')).toBe(isSent)
})

// The choice falls between the question and its answer. It changes the stored text, so bootstrap
// finds another object than before and drops the answer: showInfoPanel keeps its default.
test('what people choose while the main process answers is not lost', async () => {
  connectBridge(() => withOff('showInfoPanel'))
  const settled = bootstrapViewPreferences()
  patchViewPreferences({ showToolbar: false })
  await settled
  expect(loadViewPreferences()).toEqual(withOff('showToolbar'))
})
