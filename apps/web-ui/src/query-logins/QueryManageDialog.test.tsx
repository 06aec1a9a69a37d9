// @vitest-environment jsdom
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

test('the password of a new login is shown once', async () => {
  resetStore({ activeConnectionId: 'home', connectionState: 'connected' })
  const logins = [{ username: 'old' }]
  connectBridge((name) => {
    if (name === 'connection.listQueries') return [...logins]
    logins.push({ username: 'tool' })
    return { username: 'tool', password: 'secret' }
  })
  const page = await drawDialogs()
  const press = (text: string) => {
    const button = [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)!
    return fire(button, new MouseEvent('click', { bubbles: true, cancelable: true }))
  }
  await act(async () => useClientStore.getState().openDialog('queryManageOpen', true))
  await press('Erstellen')
  await type(page.querySelector('input')!, ' tool ')
  await press('Erstellen')
  expect([...page.querySelectorAll('input')].map(({ value }) => value)).toEqual(['tool', 'secret'])

  await press('Schließen')
  expect([...page.querySelectorAll('[data-row]')].map(({ textContent }) => textContent)).toEqual([
    'old',
    'tool',
  ])
  expect(page.innerHTML).not.toContain('secret')
})
