import { EventEmitter } from 'node:events'
import { BrowserWindow } from '@brondal/shell/browser-window.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { keepMainWindowReachable } from './reachable.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a hidden main window waits for an icon, and comes back without one', () => {
  vi.useFakeTimers()
  // An emitter is enough, as only the "hide" event and isVisible are used.
  const main = Object.assign(new EventEmitter(), { isVisible: () => false }) as unknown as BrowserWindow
  const tree = { isVisible: vi.fn(() => false) }
  vi.spyOn(BrowserWindow, 'getAllWindows').mockReturnValue([main, tree as unknown as BrowserWindow])
  const showMain = vi.fn()
  const { setIconSeen } = keepMainWindowReachable({ followMain: (follow) => follow(main), showMain })

  vi.advanceTimersByTime(9000)
  // One second before the ten are over, the icon cancels the wait.
  setIconSeen(true)
  vi.advanceTimersByTime(60_000)
  expect(showMain).not.toHaveBeenCalled()

  // Losing the icon starts a full new wait: nothing after 9 seconds, the window after 10.
  setIconSeen(false)
  vi.advanceTimersByTime(9000)
  expect(showMain).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  expect(showMain).toHaveBeenCalledOnce()

  // Its tree has a button that brings it back.
  tree.isVisible.mockReturnValue(true)
  main.emit('hide')
  vi.advanceTimersByTime(60_000)
  expect(showMain).toHaveBeenCalledOnce()
})
