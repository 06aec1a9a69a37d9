// @vitest-environment jsdom
import { act, useState } from 'react'
import { expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { ConfirmDialogHost } from './ConfirmDialogHost.tsx'
import { askToConfirm } from './confirm.ts'
import { DeleteButton } from './DeleteButton.tsx'

const click = (detail = 1) => new MouseEvent('click', { bubbles: true, cancelable: true, detail })

test('only the button that names the act answers yes', async () => {
  const page = await draw(<ConfirmDialogHost />)
  async function ask(question: string, suggestsCancel = false) {
    let answer!: Promise<boolean>
    await act(async () => {
      answer = askToConfirm({ question, act: 'Löschen', suggestsCancel })
    })
    return { answer, focused: document.activeElement?.textContent }
  }
  const choose = (label: string) =>
    fire(
      [...page.querySelectorAll('footer button')].find(({ textContent }) => textContent === label)!,
      click(),
    )

  const replaced = await ask('Keller löschen?')
  const refused = await ask('Garten löschen?', true)
  expect(page.querySelector('dialog')!.textContent).toContain('Garten löschen?')
  await choose('Abbrechen')
  const confirmed = await ask('Lobby löschen?')
  await choose('Löschen')
  expect(await Promise.all([replaced.answer, refused.answer, confirmed.answer])).toEqual([false, false, true])
  expect(page.querySelector('dialog')).toBeNull()
  expect([refused.focused, confirmed.focused]).toEqual(['Abbrechen', 'Löschen'])
})

test('a double click deletes one row, and the keyboard does as well', async () => {
  const onDelete = vi.fn()
  const page = await draw(<DeleteButton onDelete={onDelete} />)
  const button = page.querySelector('button')!
  await fire(button, click(1), click(2))
  expect(onDelete).toHaveBeenCalledOnce()
  await fire(button, click(0))
  expect(onDelete).toHaveBeenCalledTimes(2)
})

test('after a row is deleted, the keyboard goes on at the next one', async () => {
  function Rows() {
    const [rows, setRows] = useState(['Ada', 'Bert', 'Cara'])
    return rows.map((row) => (
      <div key={row} id={row}>
        <DeleteButton onDelete={() => setRows(rows.filter((other) => other !== row))} />
      </div>
    ))
  }
  const page = await draw(<Rows />)
  page.querySelector<HTMLElement>('#Bert button')!.focus()
  const places: (string | undefined)[] = []
  for (const _ of ['Bert', 'Cara']) {
    await fire(document.activeElement!, click(0))
    places.push(document.activeElement?.parentElement?.id)
  }
  expect(places).toEqual(['Cara', 'Ada'])
})
