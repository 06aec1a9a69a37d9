import { expect, test } from 'vitest'
import { renderMarkdownAsBbcode, tagBareUrlsForSend } from './markdown-to-bbcode.ts'

test.each([
  { typed: '**a** and *b*, __c__ _d_ ~~e~~', sent: '[b]a[/b] and [i]b[/i], [b]c[/b] [i]d[/i] [s]e[/s]' },
  // What is no Markdown goes as it was typed.
  ...[
    '2 * 3 * 4 ** 5 ** 6, 2*3*4',
    'mein_save_game.zip __init__.py /home/_x_/y',
    'C:\\neu\\_a_b_',
    '# C:\\neu\\',
    '(*) and (*)',
  ].map((typed) => ({ typed, sent: typed })),
  { typed: '_my_file_ ***a***', sent: '[i]my_file[/i] [i][b]a[/b][/i]' },
  { typed: '[AFK] **x** [b]**y**[/b]', sent: '[AFK] [b]x[/b] [b]**y**[/b]' },
  {
    typed: '# Heading\n> said\n---\n- one\n+ two\n#tag',
    sent: '[b]Heading[/b]\n[i]said[/i]\n[hr]\n• one\n• two\n#tag',
  },
  { typed: '`**x**` and [b]**x**[/b]', sent: '[code]**x**[/code] and [b]**x**[/b]' },
  { typed: '[b]`x`[/b]', sent: '[b][code]x[/code][/b]' },
  { typed: '```\nline\n```', sent: '[code]line[/code]' },
  { typed: '```js\na = b\n\n```', sent: '[code]a = b\n[/code]' },
  { typed: '```word```', sent: '[code]word[/code]' },
  { typed: '[code]a[i][/i] **b**[/code] **c**', sent: '[code]a[i][/i] **b**[/code] [b]c[/b]' },
  {
    typed: '(https://x.example/a_(b)), https://x.example/?q=1,2!',
    sent: '([url]https://x.example/a_(b)[/url]), [url]https://x.example/?q=1,2[/url]!',
  },
  // Addresses stay whole, labels can be formatted.
  { typed: 'https://x.example/__a__/b_c_d*e*', sent: '[url]https://x.example/__a__/b_c_d*e*[/url]' },
  { typed: '![*](https://x.example/_a_.png)', sent: '[img]https://x.example/_a_.png[/img]' },
  {
    typed: '[**the** docs](https://x.example/_a_) and [b]**y**[/b]',
    sent: '[url=https://x.example/_a_][b]the[/b] docs[/url] and [b]**y**[/b]',
  },
  // Signs that mean something to a replacement, or to us.
  { typed: "`$&` $& $' \0MD0\0 \x000\0", sent: "[code]$&[/code] $& $' MD0 0" },
])('$typed becomes $sent', ({ typed, sent }) => {
  expect(renderMarkdownAsBbcode(typed)).toBe(sent)
})

test('bare addresses are marked once', () => {
  const marked = '[url]https://x.example[/url] [url=https://x.example]x[/url] (https://x.example)'
  expect(tagBareUrlsForSend(`https://x.example/$& ${marked}`)).toBe(
    `[url]https://x.example/$&[/url] ${marked}`,
  )
})
