// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { findChatImageUrls, loadsByItself } from './image-urls.ts'

test.each([
  { text: 'look https://x.example/cat.png, nice', urls: ['https://x.example/cat.png'] },
  {
    text: '[img]https://x.example/a.gif[/img] [URL]HTTPS://x.example/a.gif[/URL]',
    urls: ['https://x.example/a.gif'],
  },
  {
    text: 'https://x.example/a.JPG?size=l (https://x.example/get?name=a.webp)',
    urls: ['https://x.example/a.JPG?size=l', 'https://x.example/get?name=a.webp'],
  },
  {
    text: 'https://x.example/a.png/view https:// [img]ftp://x.example/a.png[/img] [img]data:a.png[/img]',
    urls: [],
  },
  { text: `https://x.example/${'!'.repeat(100_000)}x`, urls: [] },
])('the images of $text', ({ text, urls }) => {
  expect(findChatImageUrls(text)).toEqual(urls)
})

test('an image that stands in the line is not offered again, and a line has ten at most', () => {
  const line = '[img]https://x.example/a.png[/img] https://x.example/b.png'
  expect(findChatImageUrls(line, true)).toEqual(['https://x.example/b.png'])
  const links = Array.from({ length: 20 }, (_, index) => `https://x.example/${index}.png`).join(' ')
  expect(findChatImageUrls(`${line} ${links}`, true)).toHaveLength(9)
})

test('only what is on the internet for sure is loaded unasked', () => {
  const home = ['127.0.0.1', '2130706433', '[::1]', '[::ffff:a00:1]', '192.168.1.1', '169.254.0.1']
  const names = ['localhost', 'localhost.', 'x.localhost', 'router', 'nas.local', 'x.home.arpa']
  const addresses = ['http://x.example', ...[...home, ...names].map((host) => `https://${host}`)]
  localStorage.setItem('brondal.settings.chat.autoLoadImages', 'true')
  expect([...addresses, 'https://cdn.x.example.'].filter(loadsByItself)).toEqual(['https://cdn.x.example.'])
  localStorage.clear()
  expect(loadsByItself('https://cdn.x.example')).toBe(false)
})
