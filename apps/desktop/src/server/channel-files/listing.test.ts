import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { deleteChannelFile } from './changes.ts'
import { captureChannelFile, finishChannelFileList, listChannelFiles } from './listing.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function open(answer?: () => Error | []) {
  const { session, lines } = openServerOperations(() => answer?.() ?? [])
  return {
    session,
    lines,
    list: (channelId: string, path = '/', password?: string) =>
      listChannelFiles(session, { channelId, path, password }).then((entries) =>
        entries.map(({ name, type }) => (type === 'file' ? name : `${name}/`)),
      ),
    tell(...rows: NotifyRow[]) {
      for (const row of rows) captureChannelFile(session, row)
    },
    finish: (row: NotifyRow = {}) => finishChannelFileList(session, row),
  }
}

test('a list holds what people can use, each entry once', async () => {
  const { list, tell, finish } = open()
  const listed = list('ch-5', ' //music ')
  const same = ['caf\u00e9', 'cafe\u0301', '\u200Ba', 'a']
  const endless = `endless${'\u200B'.repeat(1_000)}`
  const names = ['b\x07b', ...same, '', '\u200D', '.', '..', 'icon_-5', '/icon_123', endless]
  tell(...names.map((name) => ({ cid: '5', path: '/music/', name, type: '1' })))
  tell(
    { cid: '5', path: '/music', name: 'old', type: '0' },
    { cid: '5', path: '/', name: 'elsewhere' },
    { name: 'lost' },
  )
  finish()
  expect(await listed).toEqual(['b&b', 'caf\u00e9', 'a', 'old/'])
})

test('no file hides another that the server tells apart', async () => {
  const { list, tell, finish } = open()
  const listed = list('ch-5')
  const names = ['01\u200D.mp3', '01.mp3', 'می\u200Cروم', 'میروم']
  tell(...names.map((name) => ({ cid: '5', path: '/', name, type: '1' })))
  finish()
  expect(await listed).toEqual(names)
})

test('a file whose name hides something shows it, and the server is asked for the one that it means', async () => {
  const { session, list, tell, finish } = open()
  const listed = list('ch-5')
  tell({ cid: '5', path: '/', name: 'mu\u200Bsic', type: '0' })
  finish()
  expect(await listed).toEqual(['music/'])
  const inside = list('ch-5', '/music')
  tell({ cid: '5', path: '/mu\u200Bsic', name: 'song\u202E3pm.exe' })
  finish()
  expect(await inside).toEqual(['song3pm.exe'])
  const fileTransferDeleteFile = vi.fn()
  Object.assign(session.model.client!, { fileTransferDeleteFile })
  const deleting = deleteChannelFile(session, { channelId: 'ch-5', path: '/music', name: 'song3pm.exe' })
  await vi.runAllTimersAsync()
  await deleting
  expect(fileTransferDeleteFile).toHaveBeenCalledWith(5n, '/mu\u200Bsic', undefined, 'song\u202E3pm.exe')
})

test('several lists at once each get their own, and the same folder is asked for once', async () => {
  const { list, lines, tell, finish } = open()
  const [five, again, six, secret] = [list('ch-5'), list('ch-5'), list('ch-6'), list('ch-6', '/', 'x')]
  expect(lines.map((line) => line.replace(/.*cid=/, ''))).toEqual([
    '5 path=\\/ cpw=',
    '6 path=\\/ cpw=',
    '6 path=\\/ cpw=x',
  ])
  tell({ cid: '6', path: '/', name: 'of six' }, { path: '/', name: 'of the oldest' })
  for (const cid of ['6', '5', '6']) finish({ cid, path: '/' })
  expect(await Promise.all([five, again, six, secret])).toEqual([
    ['of the oldest'],
    ['of the oldest'],
    ['of six'],
    [],
  ])
})

test('a long list is complete when nothing more comes', async () => {
  const { list, tell } = open()
  const listed = list('ch-5')
  const settled = vi.fn()
  listed.then(settled)
  for (const name of ['a', 'b', 'c']) {
    await vi.advanceTimersByTimeAsync(11_000)
    tell({ cid: '5', path: '/', name })
  }
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(12_000)
  expect(settled).toHaveBeenCalledWith(['a', 'b', 'c'])
})

test.each([
  { when: 'the folder is empty', error: refusal(1281, 'database empty result set'), result: [] },
  { when: 'it is refused', error: refusal(2568, 'no'), result: 'no' },
  { when: 'no answer comes', error: new Error('Command timeout: ftgetfilelist'), result: 'Command timeout' },
])('a list ends when $when', async ({ error, result }) => {
  const listed = open(() => error).list('ch-5')
  if (typeof result === 'string') await expect(listed).rejects.toThrow(result)
  else expect(await listed).toEqual(result)
})

test('a lost connection ends the lists', async () => {
  const { session, list } = open()
  const listed = list('ch-5')
  session.model.connection.abort()
  await expect(listed).rejects.toThrow('Verbindung getrennt')
})
