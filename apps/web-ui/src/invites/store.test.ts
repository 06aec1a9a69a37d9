import { parseConnectUrl } from '@brondal/shared/connect/connect-url.ts'
import { expect, test } from 'vitest'
import { inviteLink } from './store.ts'

test.each([
  { address: 'voice.example', channelId: 'ch-7', opens: 'voice.example:9987', channel: '/7' },
  { address: 'voice.example:1234', channelId: 'server-root', opens: 'voice.example:1234' },
  { address: '[2001:db8::1]:1234', opens: '[2001:db8::1]:1234' },
])('the invite link of $address leads there', ({ address, channelId, opens, channel }) => {
  expect(parseConnectUrl(inviteLink(address, channelId))).toMatchObject({
    address: opens,
    defaultChannel: channel,
  })
})
