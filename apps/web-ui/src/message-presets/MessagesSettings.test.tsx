// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { MessagesSettings } from './MessagesSettings.tsx'
import { loadMessagePresets } from './message-presets.ts'

beforeEach(() => localStorage.clear())

test('what people type goes on, whatever the main process answers', async () => {
  const kept = Promise.withResolvers<{ message: string }>()
  connectBridge((name) => {
    if (name === 'connection.getQuitMessage') return kept.promise
    throw new Error('Die Festplatte ist voll')
  })
  const page = await draw(<MessagesSettings />)
  const field = page.querySelector('input')!
  await type(field, 'Bis morgen')
  await act(async () => kept.resolve({ message: 'Tschüss' }))
  expect([field.value, page.querySelector('[role=alert]')!.textContent]).toEqual([
    'Bis morgen',
    'Die Festplatte ist voll',
  ])
})

test('a preset is added, changed and deleted, and a second one like it is refused', async () => {
  connectBridge(() => ({ message: '' }))
  const page = await draw(<MessagesSettings />)
  const field = page.querySelector<HTMLInputElement>('form input')!
  const click = (text: string) => {
    const button = [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)
    return fire(button!, new MouseEvent('click', { bubbles: true, cancelable: true }))
  }
  const messages = () => loadMessagePresets('away').map(({ message }) => message)

  for (const text of ['Essen', 'Telefon']) {
    await type(field, text)
    await click('Hinzufügen')
  }
  await type(field, ' essen')
  await click('Hinzufügen')
  expect([field.value, page.querySelector('[role=alert]')!.textContent, messages()]).toEqual([
    ' essen',
    'Diese Vorlage gibt es schon.',
    ['Essen', 'Telefon'],
  ])

  await click('Essen')
  await type(field, 'Mittagessen')
  await click('Speichern')
  await click('Telefon')
  await click('Löschen')
  expect([field.value, messages(), page.querySelector('[role=tab]')!.textContent]).toEqual([
    '',
    ['Mittagessen'],
    'Abwesend (1)',
  ])
})
