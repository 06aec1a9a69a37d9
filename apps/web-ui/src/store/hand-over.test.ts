// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { heldLetters } from '../keyboard/early-letters.ts'
import { connectBridge } from '../testing/bridge.ts'
import { client, connectToBoth } from '../testing/two-servers.ts'
import { createClientStore } from './client-store.ts'

beforeEach(() => localStorage.clear())
afterEach(() => {
  window.location.hash = ''
})

const nobody: TreeNode = { id: 'offline', type: 'user', name: 'Nobody', parentId: null, flags: ['offline'] }

test('what people type for a window that is opening switches nothing here, and is gone once they are there', async () => {
  // They have begun a message.
  document.body.innerHTML = '<textarea>Hello</textarea>'
  document.querySelector('textarea')!.focus()
  connectBridge()
  createClientStore().getState().shownTab().ask('app.openServerEditWindow')
  const press = new KeyboardEvent('keydown', { key: 'm', cancelable: true })
  window.dispatchEvent(press)
  expect([press.defaultPrevented, heldLetters()]).toEqual([true, 'm'])
  vi.spyOn(document, 'hasFocus').mockReturnValueOnce(false)
  window.dispatchEvent(new Event('blur'))
  await soon(() => expect(heldLetters()).toBeUndefined())
  document.body.innerHTML = ''
})

test('the popped-out tree lets the main window show what it cannot', async () => {
  const { state, invoke, emit } = await connectToBoth()
  window.location.hash = '#channel-tree'
  const popout = createClientStore()
  await popout.getState().bootstrap()
  await popout.getState().handleContextAction('user.kickServer', client(5, 'Eve'))
  await popout.getState().selectNode('ch-1', 'channel')
  await popout.getState().handleContextAction('user.copyUid', nobody)
  const text = 'Unique ID kopieren: noch nicht verfügbar'
  expect(popout.getState()).toMatchObject({ kickRequest: null, selectedNodeId: 'ch-1', uiToast: text })
  window.location.hash = ''
  await soon(() =>
    expect(state()).toMatchObject({
      kickRequest: { clientId: 5 },
      activeChatChannelId: 'ch-1',
      eventLog: [{ text }],
    }),
  )
  expect(invoke).toHaveBeenCalledWith('app.showMainWindow', undefined)

  // Every window hears of it, but people are told once.
  emit('voice.whisperFailed', { code: 'mic_muted', message: '' })
  expect([state().eventLog.length, popout.getState().eventLog.length]).toEqual([2, 0])
})
