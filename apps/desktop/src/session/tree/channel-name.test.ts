/*
 * Checks which tags make a top-level channel a spacer, and that below the top level every one of
 * these names stays as it is.
 */
import { expect, test } from 'vitest'
import { parseChannelName } from './channel-name.ts'

// The tag ends at the first closing bracket, so a later one belongs to the text, as do line
// breaks.
test.each([
  ['[cspacer06]Lobby', 'Lobby', 'center'],
  ['[spacer1]', '', 'left'],
  ['[*spacer]-', '-', 'repetitive'],
  ['[c0spacer] ]x', ' ]x', 'center'],
  ['[rspacer]a\nb', 'a\nb', 'right'],
  ['[Cspacer]x', '[Cspacer]x', null],
  ['[xspacer]x', '[xspacer]x', null],
  ['[lspacer', '[lspacer', null],
  ['x[lspacer]', 'x[lspacer]', null],
])('the name %j is shown as %j', (name, shown, alignment) => {
  expect(parseChannelName(name, true)).toEqual({ name: shown, alignment })
  expect(parseChannelName(name, false)).toEqual({ name, alignment: null })
})
