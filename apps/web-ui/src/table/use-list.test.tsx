// @vitest-environment jsdom
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { resetStore } from '../testing/store.ts'

test.each(['banListOpen', 'clientDbListOpen', 'privilegeKeyManagerOpen', 'queryManageOpen'] as const)(
  'a refused list says why, and not that there is nothing: %s',
  async (dialog) => {
    resetStore({ activeConnectionId: 'home', connectionState: 'connected' })
    connectBridge(() => {
      throw new Error('Refused')
    })
    const page = await drawDialogs()
    await act(async () => useClientStore.getState().openDialog(dialog, true))
    expect(page.querySelector('[role="alert"]')!.textContent).toBe('Refused')
    expect(page.querySelector('[role="grid"] .note')!.textContent).toBe('')
  },
)
