/*
 * Checks the connection figures of clients and of the server with a clock that is moved by hand. A
 * callback plays the server, and the number of sent lines shows whether an answer was shared,
 * still fresh or asked for anew. Further cases cover the units of losses and quotas, refusals,
 * timeouts, and a client id that passes to somebody else.
 */
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '../../i18n/failure.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { TestAnswer } from '../../session/testing.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { getClientConnectionInfo } from './client-connection.ts'
import { getServerConnectionInfo } from './server-connection.ts'

// The age of an answer is measured against the clock, so the tests must decide when time passes.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openWithBob(answer: TestAnswer) {
  const opened = openServerOperations(answer)
  opened.addClients({ clid: '5', client_nickname: 'Bob', client_unique_identifier: 'bob=' })
  return opened
}

test('the traffic adds up from what is known, and quotas are in bytes', async () => {
  const bob = {
    clid: '5',
    connection_ping: '18.6',
    connection_client_ip: '2001:db8::1',
    connection_client_port: '9987',
    connection_packets_sent_speech: '10',
    connection_packets_sent_control: '5',
    connection_server2client_packetloss_speech: '0.02',
    connection_client2server_packetloss_speech: '0.04',
    connection_server2client_packetloss_control: '1',
  }
  // The row about client 6 comes first, and its ping of 300 must not show up for Bob.
  const { session, model } = openWithBob(() => [{ clid: '6', connection_ping: '300' }, bob])
  // A quota of 500 is expected as 500 × 1024² bytes, which is 524288000. The other value is the
  // largest number of 64 bits and stands for no limit.
  model.serverProperties = {
    virtualserver_download_quota: '500',
    virtualserver_upload_quota: '18446744073709551615',
  }
  // The shares 0.02 and 0.04 become 2 and 4 percent, and their mean is the total of 3. For control
  // only one direction is known, so the total below is -1, the mark for unknown.
  const speechLoss = { packetLossIncomingPercent: 2, packetLossOutgoingPercent: 4, packetLossTotalPercent: 3 }
  // Packets sent are 10 for speech and 5 for control, which makes 15. Nothing is known of those
  // received, hence -1 and not 0.
  expect(await getClientConnectionInfo(session, 5)).toMatchObject({
    nickname: 'Bob',
    pingMs: 18.6,
    address: '[2001:db8::1]:9987',
    total: { packetsSent: 15, packetsReceived: -1 },
    speech: speechLoss,
    control: { packetLossIncomingPercent: 100, packetLossOutgoingPercent: -1, packetLossTotalPercent: -1 },
    filetransferBandwidthSent: -1,
    downloadQuota: 500 * 1024 ** 2,
    uploadQuota: 'unlimited',
  })
})

test('the server is asked once for all who want to know, and never answers for somebody else', async () => {
  let answer: NotifyRow[] | Error = [{ clid: '5', connection_ping: '20' }]
  const { session, lines, hear, addClients } = openWithBob(() => answer)
  const ping = async () => (await getClientConnectionInfo(session, 5))?.pingMs
  // Both ask before the first answer is in, so they share one query.
  expect(await Promise.all([ping(), ping()])).toEqual([20, 20])
  // One millisecond short of the limit the answer is still fresh, and no second line goes out.
  vi.advanceTimersByTime(2_499)
  await ping()
  expect(lines).toHaveLength(1)

  // Now the answer is exactly 2500 milliseconds old, which no longer counts as fresh.
  vi.advanceTimersByTime(1)
  answer = refusal(1795, 'no cached connection info')
  // The refusal says only that nothing is measured yet, so the known 20 stays and its time starts
  // again.
  expect(await ping()).toBe(20)
  expect(lines).toHaveLength(2)
  vi.advanceTimersByTime(2_500)
  answer = refusal(2568, 'insufficient client permissions')
  // A lack of permission is a real failure and is passed on, although an older answer is still
  // there.
  await expect(ping()).rejects.toThrow('insufficient')

  // The next one gets the client id of whoever has left.
  answer = refusal(1795, 'no cached connection info')
  hear('notifyclientleftview', { clid: '5' })
  // Bob is no longer in the client map, so the result is null without a question to the server.
  expect(await ping()).toBeUndefined()
  addClients({ clid: '5', client_nickname: 'Cara' })
  session.service.captureClientProperties({ clid: '5', client_month_bytes_downloaded: '7' })
  // Cara has Bob's old client id. If his figures had been kept, the refusal would bring back his
  // ping of 20 instead of 0.
  expect(await getClientConnectionInfo(session, 5)).toMatchObject({
    nickname: 'Cara',
    pingMs: 0,
    monthBytesDownloaded: 7,
  })
})

test('own statistics that never come make the session look whether the server is still there', async () => {
  const { session, addClients } = openServerOperations(() => new Failure('commandError.timeout'))
  addClients({ clid: '1', client_nickname: 'Ada' })
  // The stub takes the place of the real method, so the test sees only that the timeout was
  // reported, once and for client 1.
  const noticed = vi.spyOn(session.service, 'noteGetConnectionInfoTimeout').mockReturnValue()
  // A timeout with nothing known before gives null and not a rejection.
  expect(await getClientConnectionInfo(session, 1)).toBeNull()
  expect(noticed).toHaveBeenCalledExactlyOnceWith(1)
})

test('the connection to the server comes with the summary of the server', async () => {
  const row = {
    connection_ping: '12.4',
    connection_packetloss_total: '0.015',
    connection_bytes_sent_total: '9',
  }
  const { session, model, lines } = openServerOperations(() => [row])
  model.serverInfo = { name: 'Home', address: 'home.example' } as ServerInfo
  // Both calls start together and must share one command, which the list of lines confirms below.
  const [info, same] = await Promise.all([getServerConnectionInfo(session), getServerConnectionInfo(session)])
  // A loss of 0.015 becomes 1.5 percent. Absent byte counts are 0 here, unlike the -1 for clients,
  // and an absent platform gets the word for unknown.
  expect(info).toMatchObject({
    ...{ name: 'Home', address: 'home.example', platform: 'Unbekannt' },
    ...{ pingMs: 12.4, packetLossPercent: 1.5, bytesSent: 9, bytesReceived: 0 },
  })
  expect([same, lines]).toEqual([info, ['serverrequestconnectioninfo']])
  model.state = 'disconnected'
  // Without a connection the server's figures reject, whereas those of a client would be null.
  await expect(getServerConnectionInfo(session)).rejects.toThrow('Nicht mit einem Server verbunden')
})
