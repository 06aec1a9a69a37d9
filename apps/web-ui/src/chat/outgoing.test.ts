// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { prepareOutgoingChat } from './outgoing.ts'

beforeEach(() => localStorage.clear())

test.each([
  { on: 'markdown detectUrl', sent: '[b]a[/b] [i]b[/i] [url]https://x.example[/url]' },
  { on: 'bbcode', sent: '**a** [i]b[/i] https://x.example' },
  { on: 'detectUrl', sent: '**a** \\[i]b\\[/i] [url]https://x.example[/url]' },
])('with only $on, $sent is sent', ({ on, sent }) => {
  for (const key of ['markdown', 'bbcode', 'detectUrl'])
    localStorage.setItem(`brondal.settings.chat.${key}`, String(on.includes(key)))
  expect(prepareOutgoingChat('**a** [i]b[/i] https://x.example\n\n')).toBe(sent)
})
