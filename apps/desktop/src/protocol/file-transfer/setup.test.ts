import type { CommandRow } from '@brondal/native-bridge/connection-module.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../rows.ts'
import { CommandError, readServerError } from '../server-errors.ts'
import { createFileTransfers } from './setup.ts'

let log: string
beforeEach(() => {
  log = ''
  vi.spyOn(console, 'info').mockImplementation((...values) => {
    log += `${JSON.stringify(values)}\n`
  })
})
afterEach(() => void vi.restoreAllMocks())

/** A server that answers in turn: with a row, or with an error id. */
function transfersWith(...answers: (NotifyRow | number)[]) {
  const sent: CommandRow[] = []
  const transfers = createFileTransfers(async (_name, [row = {}]) => {
    sent.push(row)
    const answer = answers.shift() ?? {}
    if (typeof answer === 'number') throw new CommandError(readServerError({ id: String(answer) }), {})
    return [answer]
  })
  return { transfers, sent }
}

test('a file that is not found is asked for once more, with a slash after its directory', async () => {
  const { transfers, sent } = transfersWith(2051, {
    ftkey: 'k',
    size: '12',
    ip: '10.0.0.5, ::1',
    port: '99999',
  })
  const found = await transfers.initDownload(2n ** 40n, '/docs', 'secret/word', 'a.txt')
  expect(found).toEqual({
    fileTransferKey: 'k',
    size: 12n,
    isReported: false,
    clientFileTransferID: 2,
    serverFileTransferID: 0,
    host: '10.0.0.5',
    port: 30303,
  })
  const asked = { name: 'a.txt', cid: '1099511627776', cpw: 'secret/word', seekpos: 0, proto: 1 }
  expect(sent).toEqual([
    { ...asked, path: '/docs', clientftfid: 1 },
    { ...asked, path: '/docs/', clientftfid: 2 },
  ])
  expect(log).toContain('[ft] ftinitdownload attempt 2/2 form=oldclient-slash+basename+proto')
  expect(log).not.toContain('secret')
})

test.each([
  { why: 'it was refused', path: '/docs/a.txt', answers: [2568], forms: ['/docs'] },
  {
    why: 'the last form was not found either',
    path: '/docs/a.txt',
    answers: [2051, 2051],
    forms: ['/docs', '/docs/'],
  },
  { why: 'the root has one form', path: '/a.txt', answers: [2051], forms: ['/'] },
  { why: 'an icon has one form', path: '/icon_5', answers: [2051], forms: [''] },
])('an upload fails when $why', async ({ path, answers, forms }) => {
  const { transfers, sent } = transfersWith(...answers)
  await expect(transfers.initUpload(5n, path, '', 1, false)).rejects.toMatchObject({
    id: answers.at(-1),
  })
  expect(sent.map((row) => row.path)).toEqual(forms)
  // Whoever sets a new icon means to replace the old one.
  expect(sent[0]?.overwrite).toBe(path === '/icon_5')
})

test('passwords stay out of the log for every file command', async () => {
  const { transfers } = transfersWith()
  await transfers.initUpload(1n, '/a', 'secret', 2n ** 60n)
  await transfers.deleteFile(1n, '/a', 'secret')
  await transfers.renameFile(1n, '/a', '/b', 'secret')
  expect(log.match(/cpw=\*\*\*/g)).toHaveLength(3)
  expect(log).not.toContain('secret')
})

test.each(['GET /reboot HTTP/1.0', 'FLUSHALL\r\n', 'K\u0000', 'schlüssel'])(
  'a server that gives %j for a key is not obeyed',
  async (ftkey) => {
    const { transfers } = transfersWith({ ftkey }, { ftkey })
    await expect(transfers.initDownload(0n, '/icon_5', '')).rejects.toThrow('kein Schlüssel')
    await expect(transfers.initUpload(0n, '/avatar', '', 1)).rejects.toThrow('kein Schlüssel')
  },
)

test('data goes to the port that the server names, else to the last one heard of', async () => {
  const { transfers } = transfersWith({ port: '30000' }, { port: '0' }, { port: '31000' }, {})
  const nextPort = async () => (await transfers.initUpload(1n, '/a', '', 1)).port
  expect([await nextPort(), await nextPort(), await nextPort()]).toEqual([30000, 30000, 31000])
  transfers.forgetPort()
  expect(await nextPort()).toBe(30303)
})
