import { expect, onTestFinished, test, vi } from 'vitest'
import { connectTestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

test('a temporary password opens the server for as long as it says', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { server, clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  await ada.ask('serveredit', { virtualserver_password: 'open sesame' })
  const evening = { pw: 'evening', desc: '', duration: 60, tcid: 0, tcpw: '' }
  await expect(bert.ask('servertemppasswordadd', evening)).rejects.toThrow('2568')
  await ada.ask('servertemppasswordadd', evening)
  await expect(ada.ask('servertemppasswordadd', evening)).rejects.toThrow('1282')
  const enter = () => connectTestClient(server.port, 'Dora', { init: { client_server_password: evening.pw } })
  await enter()
  vi.setSystemTime(Date.now() + 60_000)
  await expect(enter()).rejects.toThrow('1028')
  await expect(ada.ask('servertemppasswordlist')).rejects.toThrow('1281')
})
