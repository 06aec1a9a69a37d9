import { expect, test } from 'vitest'
import { findConnectUrls, parseConnectUrl } from './connect-url.ts'

test.each([
  { url: ' TS3SERVER://192.0.2.10 ', asks: { address: '192.0.2.10', raw: 'TS3SERVER://192.0.2.10' } },
  {
    url: 'ts3server://192.0.2.10?port=9987&nickname=a+b#c+d',
    asks: { address: '192.0.2.10:9987', nickname: 'a+b' },
  },
  { url: 'ts3server://192.0.2.10:9988?port=9987', asks: { address: '192.0.2.10:9988' } },
  { url: 'bdl2server://[2001:db8::1]:9988', asks: { address: '[2001:db8::1]:9988' } },
  { url: 'bdl2server://münchen.example?port=5', asks: { address: 'xn--mnchen-3ya.example:5' } },
  {
    url: 'https://community.example/s/%5B2001%3Adb8%3A%3A1%5D%3A9988/?port=9988&password=a+b',
    asks: { address: '[2001:db8::1]:9988', password: 'a+b' },
  },
  { url: 'http://localhost:9986/s/m%C3%BCnchen.example/', asks: { address: 'xn--mnchen-3ya.example' } },
  { url: 'ts3server://a?cid=7', asks: { defaultChannel: '/7' } },
  { url: 'ts3server://a?channel=Lobby&cid=7&cpw=x', asks: { defaultChannel: 'Lobby', channelPassword: 'x' } },
  {
    url: 'ts3server://a?password=%20&serverpassword=x&token=k%2F1',
    asks: { password: 'x', privilegeKey: 'k/1' },
  },
])('$url asks for $asks', ({ url, asks }) => {
  expect(parseConnectUrl(url)).toMatchObject(asks)
})

test('what names no server is no connect URL', () => {
  const texts = [
    'https://192.0.2.10',
    '--updated',
    'ts3server:',
    'ts3server://?port=1',
    'ts3server://a b',
    '',
  ]
  expect(texts.map(parseConnectUrl)).toEqual(texts.map(() => null))
  expect(findConnectUrls(['/opt/app', '--updated', 'ts3server://a'])).toEqual(['ts3server://a'])
})
