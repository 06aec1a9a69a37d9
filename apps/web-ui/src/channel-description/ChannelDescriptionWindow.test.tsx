// @vitest-environment jsdom
import { act } from 'react'
import { expect, test, vi } from 'vitest'
import { ConfirmDialogHost } from '../dialogs/ConfirmDialogHost.tsx'
import { connectBridge } from '../testing/bridge.ts'
import { draw, type } from '../testing/draw.tsx'
import { ChannelDescriptionWindow } from './ChannelDescriptionWindow.tsx'

test('whoever is second to change a description is asked before the first text is lost', async () => {
  const close = vi.spyOn(window, 'close').mockReturnValue()
  let there = 'Old'
  // `there` plays the server's copy: reading answers it and an edit overwrites it. Assigning it
  // from the test is the other person's change.
  const { invoke } = connectBridge((name, payload) => {
    if (name === 'app.getChannelDescriptionState')
      return { mode: 'server', channelId: 'ch-1', initialDescription: 'Old', showPreview: false }
    if (name === 'connection.getChannelEditDetails') return { description: there }
    if (name === 'connection.editChannel') there = (payload as { description: string }).description
  })
  const page = await draw(
    <>
      <ChannelDescriptionWindow />
      <ConfirmDialogHost />
    </>,
  )
  // Takes the last button with that text, because the confirm dialog is drawn after the editor and
  // both can have one to cancel.
  const press = (name: string) =>
    act(async () =>
      [...page.querySelectorAll('button')].findLast(({ textContent }) => textContent === name)!.click(),
    )
  const isUnsaved = () => invoke.mock.calls.findLast(([name]) => name === 'app.noteUnsaved')?.[1]

  await type(page.querySelector('textarea')!, 'Mine')
  // The server now holds neither the text that the editor began with nor the draft, so applying
  // has to ask. Declining must write nothing, keep the window open and leave the draft unsaved.
  there = 'Theirs'
  await press('Anwenden')
  await press('Abbrechen')
  expect([there, isUnsaved(), close.mock.calls.length]).toEqual(['Theirs', true, 0])

  // The draft has outlived the refusal, and the second try asks again because the server still has
  // the other text.
  await press('Anwenden')
  await press('Ersetzen')
  expect([there, isUnsaved(), close.mock.calls.length]).toEqual(['Mine', false, 1])
})
