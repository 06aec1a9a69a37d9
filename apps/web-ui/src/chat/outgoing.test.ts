// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { renderMarkdownAsBbcode } from './markup/markdown-to-bbcode.ts'
import { plainText } from './markup/plain-text.ts'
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

test.each([
  { typed: 'x = a[i] + b[i];' },
  { typed: 'old[s] and new[B], [size], items[*], [url=x], [/i]' },
  { typed: 'a[i] is [i]b[/i] and `a[i]`', read: 'a[i] is b and a[i]' },
  { typed: '*a[i]*[br][code]b[i][/code] ```c[i]```', read: 'a[i]\nb[i] c[i]' },
  { typed: '[b][quote=Bob]a[/quote][/b] [i](https://x.example/)', read: 'a i' },
  { typed: '[url]https://x.example[/url] \\[b]', read: 'https://x.example [b]' },
])('whoever types $typed is read by everybody as they mean it', ({ typed, read = typed }) => {
  const line = prepareOutgoingChat(typed)
  expect([line, renderMarkdownAsBbcode(line)].map(plainText)).toEqual([read, read])
})
