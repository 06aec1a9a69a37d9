import { expect, test } from 'vitest'
import { Failure } from '../../i18n/failure.ts'
import type { TestAnswer } from '../../session/testing.ts'
import { openServerOperations } from '../testing.ts'
import { getDetailedUserInfo } from './client-details.ts'
import { getUserInfo } from './side-panel.ts'

function openSession(answer?: TestAnswer) {
  const opened = openServerOperations(answer)
  opened.addChannels({ cid: '7', channel_name: 'Lounge' })
  opened.addClients({ clid: '5', ctid: '7', client_nickname: 'Ada' })
  return opened
}

test.each([
  {
    what: 'both answers',
    details: true,
    ping: '18.6',
    shown: { version: '3.1', description: 'Host', ping: 19 },
  },
  { what: 'a quick connection', details: true, ping: '0.3', shown: { version: '3.1', ping: 0 } },
  {
    what: 'no right to the details',
    details: false,
    ping: '18.6',
    shown: { version: 'Unbekannt', ping: 19 },
  },
  { what: 'no ping in time', details: true, ping: '', shown: { version: '3.1', ping: 45 } },
])('the details of a client with $what', async ({ details, ping, shown }) => {
  const { session } = openSession((line) => {
    if (line.startsWith('clientinfo') && details) {
      return [
        { client_version: '3.1', client_description: 'Host', client_ping: '0.045', client_servergroups: '9' },
      ]
    }
    if (line.startsWith('getconnectioninfo') && ping) return [{ clid: '5', connection_ping: ping }]
    return new Failure('commandError.timeout')
  })
  expect(await getDetailedUserInfo(session, 'u-5')).toMatchObject({ nickname: 'Ada', ...shown })
  // What was learned stays.
  expect(getUserInfo(session, 'u-5')).toMatchObject(shown)
})

test('how long somebody has been there does not depend on whose clock is wrong', async () => {
  const { session } = openSession((line) =>
    line.startsWith('clientinfo')
      ? [{ client_lastconnected: '9999999999' }]
      : [{ clid: '5', connection_connected_time: '90000' }],
  )
  expect(await getDetailedUserInfo(session, 'u-5')).toMatchObject({
    onlineSince: expect.stringContaining('1 Minute'),
  })
})

test('a client that leaves while the server answers does not come back', async () => {
  const { session, hear } = openSession(() => {
    hear('notifyclientleftview', { clid: '5' })
    return [{ client_version: '3.1' }]
  })
  expect(await getDetailedUserInfo(session, 'u-5')).toMatchObject({ nickname: 'Ada' })
  expect(session.model.clientProperties.has(5)).toBe(false)
  expect(await getDetailedUserInfo(session, 'ch-7')).toBeNull()
})
