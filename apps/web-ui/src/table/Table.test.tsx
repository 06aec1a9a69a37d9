// @vitest-environment jsdom
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { Table } from './Table.tsx'

const rows = Array.from({ length: 1000 }, (_, id) => ({ id }))
const opened = vi.fn()
const menu = vi.fn()
const drawn = vi.fn()
const columns = [
  {
    id: 'id',
    title: 'ID',
    cell: ({ id }: { id: number }) => {
      drawn(id)
      return <button type="button">Row {id}</button>
    },
  },
]

function People() {
  const [selected, setSelected] = useState<number | null>(null)
  return (
    <Table
      label="People"
      columns={columns}
      rows={rows}
      keyOf={({ id }) => id}
      selected={selected}
      onSelect={({ id }) => setSelected(id)}
      onOpen={opened}
      onMenu={menu}
    />
  )
}

const press = (target: Element, key: string) =>
  fire(target, new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
const click = (target: Element) => fire(target, new MouseEvent('click', { bubbles: true }))

test('the keys go through all rows, of which only those in view are in the page', async () => {
  const page = await draw(<People />)
  const table = page.querySelector('table')!
  const selected = () => page.querySelector('[aria-selected="true"]')?.textContent
  expect(page.querySelectorAll('[data-row]').length).toBeLessThan(50)

  for (const [key, row] of [
    ['ArrowUp', 0],
    ['ArrowDown', 1],
    ['End', 999],
    ['ArrowDown', 999],
  ] as const) {
    await press(table, key)
    expect(selected()).toBe(`Row ${row}`)
  }
  expect(document.getElementById(table.getAttribute('aria-activedescendant')!)!.textContent).toBe('Row 999')
  await press(table, 'Enter')
  await press(table, 'ContextMenu')
  expect(opened).toHaveBeenCalledExactlyOnceWith(rows[999], expect.anything())
  expect(menu).toHaveBeenCalledExactlyOnceWith(rows[999], expect.any(Number), expect.any(Number))
})

test('a selection draws two rows anew, and a button in a row selects nothing', async () => {
  const page = await draw(<People />)
  const cellOf = (row: number) => page.querySelector(`[data-row="${row}"] td`)!
  await click(cellOf(1))
  drawn.mockClear()
  await click(cellOf(2))
  expect(drawn.mock.calls.flat()).toEqual([1, 2])

  const button = cellOf(3).querySelector('button')!
  await click(button)
  await press(button, 'ArrowDown')
  expect(page.querySelector('[aria-selected="true"]')!.textContent).toBe('Row 2')
})
