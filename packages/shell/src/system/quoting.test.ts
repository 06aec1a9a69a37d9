/*
 * Checks the quoting of single arguments for desktop entries and for the Windows registry.
 */
import { expect, test } from 'vitest'
import { desktopExec } from './desktop-entry.ts'
import { windowsCommand } from './windows-registry.ts'

// An entry is unescaped twice, as a string and then as a quoted argument, so one backslash becomes
// four.
test.each([
  { argument: '/opt/My App/app', entry: '"/opt/My App/app"' },
  { argument: '100%u', entry: '"100%%u"' },
  { argument: '$HOME `id` "x"', entry: '"\\\\$HOME \\\\`id\\\\` \\\\"x\\\\""' },
  { argument: String.raw`a\b`, entry: String.raw`"a\\\\b"` },
  { argument: 'a\nExec=other', entry: String.raw`"a\nExec=other"` },
])('an Exec line passes on $argument unchanged', ({ argument, entry }) => {
  expect(desktopExec([argument])).toBe(entry)
})

// Backslashes are doubled only before a quote. The last one of a folder stands before the closing
// quote and would otherwise escape it.
test.each([
  { argument: String.raw`C:\My App\app.exe`, command: String.raw`"C:\My App\app.exe"` },
  { argument: 'C:\\folder\\', command: String.raw`"C:\folder\\"` },
  { argument: String.raw`say \"hi"`, command: String.raw`"say \\\"hi\""` },
])('a command in the registry passes on $argument unchanged', ({ argument, command }) => {
  expect(windowsCommand([argument])).toBe(command)
})
