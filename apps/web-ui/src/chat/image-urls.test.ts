import { expect, test } from 'vitest'
import { findChatImageUrls } from './image-urls.ts'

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
