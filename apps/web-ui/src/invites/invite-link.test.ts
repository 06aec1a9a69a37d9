import { parseConnectUrl } from '@brondal/shared/connect/connect-url.ts'
import { expect, test } from 'vitest'
import { buildInviteLink, leadsToThisComputer } from './invite-link.ts'

test.each([
  { address: ' voice.example ', link: 'bdl2server://voice.example', opens: 'voice.example' },
  {
    address: 'voice.example : 9988',
    link: 'bdl2server://voice.example?port=9988',
    opens: 'voice.example:9988',
  },
  { address: '[2001:db8::1]:9987', link: 'bdl2server://[2001:db8::1]', opens: '[2001:db8::1]' },
  { address: '2001:db8::1', link: 'bdl2server://[2001:db8::1]', opens: '[2001:db8::1]' },
])('the invite link to "$address" opens $opens', ({ address, link, opens }) => {
  expect(buildInviteLink('bdl2server', { community: '', address })).toBe(link)
  expect(parseConnectUrl(link)?.address).toBe(opens)
})

test.each([
  ...['localhost', 'Ada.localhost:9988', '127.1', '[::1]:9987'].map((address) => ({ address, isHere: true })),
  ...['192.168.1.2', 'localhost.example', 'fe80::1'].map((address) => ({ address, isHere: false })),
])('$address leads to this computer only: $isHere', ({ address, isHere }) => {
  expect(leadsToThisComputer(address)).toBe(isHere)
})

test('keys and passwords arrive as they are, in every kind of link', () => {
  const community = 'https://community.example'
  const server = { community, address: 'voice.example:9988' }
  const options = { ...server, channelId: 'ch-12', token: 'a+b c/"d', password: ' 0f ' }
  const query = 'port=9988&token=a%2Bb%20c%2F%22d&password=0f&cid=12'
  const [own, web] = [`bdl2server://voice.example?${query}`, `${community}/s/voice.example%3A9988/?${query}`]
  expect(buildInviteLink('bdl2server', options)).toBe(own)
  expect(parseConnectUrl(own)).toMatchObject({
    privilegeKey: 'a+b c/"d',
    password: '0f',
    defaultChannel: '/12',
  })
  expect(buildInviteLink('http', options)).toBe(web)
  const anchors = [own, web].map((link) => `<a href="${link.replaceAll('&', '&amp;')}">Einladung</a>`)
  expect(buildInviteLink('html', options)).toBe(anchors.join('\n'))
  expect(buildInviteLink('http', { community, address: '  ' })).toBe('')
})
