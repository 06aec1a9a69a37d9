// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { draw, fire, type } from '../testing/draw.tsx'
import { shouldLogEvent, shouldNotifyOs } from './event-kinds.ts'
import { NotificationSettings } from './NotificationSettings.tsx'

test('people find an event by its name or its group, and choose how they are told', async () => {
  localStorage.clear()
  const page = await draw(<NotificationSettings />)
  const search = page.querySelector<HTMLInputElement>('[type=search]')!
  const found = () => [...page.querySelectorAll('td:first-child')].map(({ textContent }) => textContent)
  const toggle = (label: string) => page.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!

  await type(search, ' SICHTBEREICH ')
  expect(found()).toHaveLength(3)
  await type(search, 'geschlossen')
  expect(found()).toEqual(['Der Server wird geschlossen'])
  await fire(toggle('Der Server wird geschlossen: Log'), new MouseEvent('click', { bubbles: true }))
  expect([shouldLogEvent('server-closed'), shouldNotifyOs('server-closed')]).toEqual([false, true])

  await type(search, 'erfolgreich')
  expect(toggle('Du hast dich erfolgreich verbunden: Benachrichtigung').checked).toBe(true)
  await type(search, 'xyz')
  expect([found(), page.textContent.endsWith('Keine Ereignisse')]).toEqual([[], true])
})
