// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

beforeEach(() => resetStore({ activeConnectionId: 'home' }))

test('a wrong channel password can be typed again, and the right one closes the dialog', async () => {
  connectBridge((name, payload) => {
    if (name === 'connection.joinChannel' && Object(payload).password !== 'geheim')
      throw new Error('Channel-Passwort ist falsch')
  })
  const page = await drawDialogs()
  const request = { channelId: 'ch-3', channelName: 'Keller' }
  await act(async () => useClientStore.getState().openDialog('channelPasswordRequest', request))
  const join = page.querySelector<HTMLButtonElement>('[type="submit"]')!
  const submit = () => act(async () => page.querySelector('form')!.requestSubmit())
  expect(page.textContent).toContain('Passwort für „Keller“ eingeben.')
  expect(join.disabled).toBe(true)
  const field = page.querySelector('input')!
  for (const guess of ['geraten', 'nochmals']) {
    await type(field, guess)
    field.setSelectionRange(0, 0)
    await submit()
    expect(page.querySelector('[role="alert"]')!.textContent).toBe('Channel-Passwort ist falsch')
    // What people type next replaces it.
    expect([field.selectionStart, field.selectionEnd]).toEqual([0, guess.length])
  }
  expect(join.disabled).toBe(false)
  await type(field, 'geheim')
  await submit()
  expect(page.querySelector('dialog')).toBeNull()
})
