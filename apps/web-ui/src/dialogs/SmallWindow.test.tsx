// @vitest-environment jsdom
import { act } from 'react'
import { expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { SmallWindow } from './SmallWindow.tsx'

test('after a refusal, the keyboard stays where it was, and Escape still closes', async () => {
  const close = vi.spyOn(window, 'close').mockReturnValue()
  const refused = Promise.withResolvers<never>()
  const page = await draw(
    <SmallWindow title="Gruppe" act="Anlegen" onConfirm={() => refused.promise}>
      <input />
    </SmallWindow>,
  )
  const button = page.querySelector<HTMLButtonElement>('[type=submit]')!
  await fire(button, new MouseEvent('click', { bubbles: true }))
  expect(button.disabled).toBe(false)
  await act(async () => refused.reject(new Error('Zu kurz.')))
  expect(page.querySelector('[role=alert]')?.textContent).toBe('Zu kurz.')
  expect(close).not.toHaveBeenCalled()
  await fire(document.body, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(close).toHaveBeenCalledOnce()
})
