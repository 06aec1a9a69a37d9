// @vitest-environment jsdom
import { renderToStaticMarkup } from 'react-dom/server'
import { beforeEach, expect, test } from 'vitest'
import { draw, fire } from '../../testing/draw.tsx'
import { ChatBbcodeText } from './ChatBbcodeText.tsx'
import { renderMarkdownAsBbcode } from './markdown-to-bbcode.ts'
import { parseBbcode } from './parse-bbcode.ts'

beforeEach(() => localStorage.clear())

function html(text: string, how = {}) {
  const page = renderToStaticMarkup(<ChatBbcodeText text={text} enabled detectUrls emoticons {...how} />)
  return /<span class="chat-bbcode">(.*)<\/span>$/s.exec(page)![1]
}
const link = (href: string, label = href) => `<a href="${href}" target="_blank" rel="noreferrer">${label}</a>`

test.each([
  { text: '[b]a [i]b[/b] c[/i]', drawn: '<strong>a </strong><em><strong>b</strong></em><em> c</em>' },
  { text: '[/b][b]x', drawn: '<strong>x</strong>' },
  {
    text: '[AFK] I [really] mean it [1] [ x] [quote=Bob]y[/quote]',
    drawn: '[AFK] I [really] mean it [1] [ x] y',
  },
  { text: '\\[b]x\\[/b] C:\\[old] [code]C:\\[/code]', drawn: '[b]x[/b] C:\\[old] <code>C:\\</code>' },
  {
    text: '[code]a[i] :) [url]https://x.example[/url][/code]',
    drawn: `<code>a[i] :) </code>${link('https://x.example', '<code>https://x.example</code>')}`,
  },
  {
    text: 'a[br]b[HR /]c[hr][/hr]',
    drawn: 'a<br/>b<hr class="chat-bbcode-hr"/>c<hr class="chat-bbcode-hr"/>',
  },
  {
    text: '[size=100]x[/size][size=2]y[/size][size=1000]z[/size]',
    drawn: '<span style="font-size:48px">x</span><span style="font-size:8px">y</span>z',
  },
  { text: '[COLOR=#ff8800]x[/COLOR][color=red]y', drawn: '<span style="color:#ff8800">x</span>y' },
  { text: '[url=https://x.example/?a=1&b=2]x[/url]', drawn: link('https://x.example/?a=1&amp;b=2', 'x') },
  {
    text: 'https://x.example/a[1] [b]https://y.example[/b]',
    drawn: `${link('https://x.example/a[1]')} ${link('https://y.example', '<strong>https://y.example</strong>')}`,
  },
  {
    text: '[url=https://x.example]see [b]http[/b]s://y.example[/url]',
    drawn: link('https://x.example'),
  },
  {
    text: '[url=https://x.example]see[br]www.y.example[/url] [url=https://x.example][url]https://y.example[/url]',
    drawn: `${link('https://x.example')} ${link('https://x.example')}`,
  },
  { text: '[url=https://x.example]https://\u200ay.example[/url]', drawn: link('https://x.example') },
  { text: '[url=https://x.example]https://y.example@x.example[/url]', drawn: link('https://x.example') },
  {
    text: '[url=https://x.example/@cat]https://x.example/@cat, our cat[/url]',
    drawn: link('https://x.example/@cat', 'https://x.example/@cat, our cat'),
  },
  {
    text: '[url=https://x.example/cat]Awww... our cat (“www.x.example”)![/url]',
    drawn: link('https://x.example/cat', 'Awww... our cat (“www.x.example”)!'),
  },
  {
    text: '[url=https://x.example]고양이(www.x.example)입니다[/url] [url=https://x.ලංකා]www.x.ලංකා බලන්න[/url]',
    drawn: `${link('https://x.example', '고양이(www.x.example)입니다')} ${link('https://x.ලංකා', 'www.x.ලංකා බලන්න')}`,
  },
  {
    text: '[URL=client://12/abc~Some%20Name]Some Name[/URL]',
    drawn:
      '<span class="chat-client-link" data-client-href="client://12/abc~Some%20Name" role="link" tabindex="0">Some Name</span>',
  },
  { text: ':) ok :-D! <3', drawn: '🙂 ok 😄! ❤️' },
  { text: 'ok:) :):) :d [b]:)[/b]', drawn: 'ok:) :):) :d <strong>:)</strong>' },
])('$text is drawn as what it means', ({ text, drawn }) => {
  expect(html(text)).toBe(drawn)
})

test.each([
  { text: '<img src=x onerror=alert(1)>', left: '&lt;img src=x onerror=alert(1)&gt;' },
  { text: '[url=javascript:alert(1)]x[/url] [url]javascript:alert(1)[/url]', left: 'x javascript:alert(1)' },
  { text: '[url=data:text/html,x]x[/url] [img]data:image/svg+xml,x[/img]', left: 'x data:image/svg+xml,x' },
  { text: '[url=ftp://x/y]x[/url] [url= https://x]y[/url]', left: 'x y' },
  { text: '[url=https://x" onclick="alert(1)]x[/url]', left: 'x' },
  { text: '[img]https://x" onerror="alert(1)[/img]', left: 'https://x&quot; onerror=&quot;alert(1)' },
  { text: '[url=client://1/"><b>~x]x[/url]', left: 'x' },
  { text: '[color=red;background:url(//x)]x[/color]', left: 'x' },
  { text: '[url=https://x][img', left: '[img' },
])('$text leaves only text', ({ text, left }) => {
  expect(html(text, { detectUrls: false })).toBe(left)
})

test('switched off, markup is text, and flags are still flags', () => {
  const off = { enabled: false, emoticons: false }
  expect(html('[b]:)[/b] https://x.example', off)).toBe(`[b]:)[/b] ${link('https://x.example')}`)
  expect(html('**a** https://x.example', { ...off, detectUrls: false, markdown: true })).toBe(
    `<strong>a</strong> ${link('https://x.example')}`,
  )
  expect(html('DE 🇩🇪🇫', off)).toMatch(
    /^DE <img class="chat-bbcode-flag" src="[^"]*germany.svg[^"]*" alt="DE" title="DE" .*\/>🇫$/,
  )
  expect(html('🇩🇪'.repeat(30), off)).toMatch(/^(<img [^>]*>){20}(🇩🇪){10}$/)
})

test('images wait until people ask for them, or load by themselves when people want that', async () => {
  const line = '[img]https://x.example/a.png[/img]'.repeat(12)
  const click = new MouseEvent('click', { bubbles: true, cancelable: true })
  const asked = await draw(<ChatBbcodeText text={`[url=https://x.example]${line}[/url]`} enabled />)
  expect(asked.querySelector('img')).toBeNull()
  await fire(asked.querySelector('button')!, click)
  // The link around it is not followed.
  expect([asked.querySelectorAll('img').length, click.defaultPrevented]).toEqual([1, true])

  localStorage.setItem('brondal.settings.chat.autoLoadImages', 'true')
  const loaded = await draw(<ChatBbcodeText text={`[img]http://127.0.0.1/apply.cgi[/img]${line}`} enabled />)
  expect(['button', 'img', 'a'].map((kind) => loaded.querySelectorAll(kind).length)).toEqual([1, 9, 3])
})

test('a flag that cannot be loaded stays an emoji', async () => {
  const page = await draw(<ChatBbcodeText text="🇽🇰!" />)
  const flag = page.querySelector('img')!
  expect(flag).toMatchObject({ alt: 'XK', src: expect.stringMatching(/1f1fd-1f1f0\.png$/) })
  await fire(flag, new Event('error'))
  expect(page.textContent).toBe('🇽🇰!')
})

test('100 kB of anything are read at once', () => {
  // In each of these, a simple search starts anew at every sign and takes minutes.
  const tags = [
    '[',
    '[a]',
    '[b]',
    '[/b]',
    '[code]',
    '[AFK]',
    '[url=',
    '[url=https://x]',
    '[url]https://x',
    '[color=red]',
    '\\[',
  ]
  const markdown = [
    '![',
    '[a](',
    '`',
    '*',
    '* ',
    '_a',
    'a_',
    ' _a_a',
    'https://x[',
    '**a',
    '~',
    '> ',
    '-\n',
    '#',
    ' ',
    '\n',
    'https://',
    '🇩',
    ':',
  ]
  const slow = [...tags, ...markdown].filter((sign) => {
    const line = sign.repeat(100_000 / sign.length)
    const before = process.threadCpuUsage()
    parseBbcode(renderMarkdownAsBbcode(line), { bbcode: true, detectUrls: true, emoticons: true })
    return process.threadCpuUsage(before).user > 1_000_000
  })
  expect(slow).toEqual([])
})
