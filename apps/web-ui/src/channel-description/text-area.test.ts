/*
 * Checks the two helpers on plain objects, with no DOM. Each test hands its area and the returned
 * change to drawn, which puts the text in and marks the new selection with bars, so that one
 * string shows both.
 */
import { expect, test } from 'vitest'
import { insertAtCursor, wrapTextareaSelection } from './text-area.ts'

test.each([
  { selectionStart: 2, selectionEnd: 2, becomes: 'ab[b]|[/b]cd' },
  { selectionStart: 2, selectionEnd: 4, becomes: 'ab|[b]cd[/b]|' },
])('bold from $selectionStart to $selectionEnd gives $becomes', ({ becomes, ...selection }) => {
  const area = { value: 'abcd', ...selection }
  expect(drawn(area, wrapTextareaSelection(area, '[b]', '[/b]'))).toBe(becomes)
})

test('a line replaces the selection, and people go on behind it', () => {
  const area = { value: 'abc', selectionStart: 1, selectionEnd: 3 }
  expect(drawn(area, insertAtCursor(area, '[hr]'))).toBe('a[hr]|')
})

type Area = Parameters<typeof insertAtCursor>[0]

/** The text after the change, with a bar at both ends of the selection. */
function drawn(area: Area, { text, selectionStart, selectionEnd }: ReturnType<typeof insertAtCursor>) {
  const after = area.value.slice(0, area.selectionStart) + text + area.value.slice(area.selectionEnd)
  // A bare caret gets one bar. In the second row the range runs from 2 to 2 + 9 = 11, so a second
  // bar closes it.
  const selected = selectionEnd > selectionStart ? `${after.slice(selectionStart, selectionEnd)}|` : ''
  return `${after.slice(0, selectionStart)}|${selected}${after.slice(selectionEnd)}`
}
