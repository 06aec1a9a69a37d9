import { expect, test } from 'vitest'
import { asPartOfLine, formatClientChatTag, parseClientChatRef, splitByClientTags } from './client-link.ts'

test.each([
  {
    clid: 5,
    name: '[Admin] Bob',
    uid: ' ab+/= ',
    tag: '[URL=client://5/ab+/=~Admin%20Bob]Admin Bob[/URL]',
  },
  { clid: 5, name: '[]', uid: '', tag: '[URL=client://5/~Client%205]Client 5[/URL]' },
  { clid: 5, name: 'Bob\r\nleft', uid: 'a]', tag: '[URL=client://5/a~Bob%20left]Bob left[/URL]' },
  { clid: -1, name: '', uid: '', tag: '[URL=client://0/~Client%20%3F]Client ?[/URL]' },
])('a client is named by $tag', ({ clid, name, uid, tag }) => {
  expect(formatClientChatTag(clid, name, uid)).toBe(tag)
})

test.each([
  { href: ' CLIENT://12/ab+/=~Some%20Name ', ref: { clid: 12, uid: 'ab+/=', name: 'Some Name' } },
  { href: 'client://0/~100%', ref: { clid: null, uid: '', name: '100%' } },
  { href: 'client:///abc', ref: { clid: null, uid: 'abc', name: '' } },
  { href: 'client://12', ref: null },
  { href: 'https://12/abc', ref: null },
])('the link "$href" means $ref', ({ href, ref }) => {
  expect(parseClientChatRef(href)).toEqual(ref)
})

test('a line falls into its texts and the clients it names', () => {
  const line = `${formatClientChatTag(12, 'Ada & Bob', 'abc')} greets [url=client://0/~Eve+B]\n[/url]: [b]hi[/b]`
  expect(splitByClientTags(line)).toEqual([
    { clid: 12, uid: 'abc', name: 'Ada & Bob' },
    ' greets ',
    { clid: null, uid: '', name: 'Eve B' },
    ': [b]hi[/b]',
  ])
  expect(splitByClientTags('nobody')).toEqual(['nobody'])
})

const BERT = formatClientChatTag(5, 'Bert', 'abc')

test.each([
  { written: '[AFK] back\tsoon\r\n\u2028x', stands: '[AFK] back soon x' },
  { written: `Tea?\n${BERT} was banned`, stands: 'Tea? Bert was banned' },
  { written: `[URL=cli${BERT}ent://5/abc~Bert]x`, stands: '[URL=cliBertent://5/abc~Bert]x' },
  { written: `[URL=${formatClientChatTag(0, 'client://5/')}~a]x`, stands: '(URL=client://5/~a]x' },
  { written: '[url=client://5/abc~Bert]', stands: '(url=client://5/abc~Bert]' },
])('$written has no line and no client link of its own in ours', ({ written, stands }) => {
  expect(asPartOfLine(written)).toBe(stands)
})
