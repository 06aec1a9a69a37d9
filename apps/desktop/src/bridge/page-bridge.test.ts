/*
 * Runs the bridge script with mocked Electron parts and compares what a page sends with what
 * reaches ipcRenderer.send, above all for voice frames.
 */
import { expect, test, vi } from 'vitest'
import publishBridge from './page-bridge.ts'

/** Runs the script as a page does, and answers what it publishes there. */
function openPage() {
  const send = vi.fn()
  const exposeInMainWorld = vi.fn()
  publishBridge({
    contextBridge: { exposeInMainWorld },
    ipcRenderer: { invoke: vi.fn(), on: vi.fn(), send },
    webUtils: { getPathForFile: vi.fn() },
    args: [],
  })
  const [[, api]] = exposeInMainWorld.mock.calls as [[string, { send: typeof send }]]
  return { api, sent: send.mock.calls }
}

const buffer = Uint8Array.of(1, 2, 3, 4).buffer
const frame = 'voice.sendFrame'

// The slice covers bytes 2 and 3 of a buffer of four, so 1 or 4 arriving would mean that the whole
// buffer went along. A missing codec becomes 4, but 0 is a value and stays, and `by` is dropped.
test.each([
  { when: 'a slice', payload: { data: new Uint8Array(buffer, 1, 2), by: 'me' }, arrives: [4, 2, 3] },
  { when: 'a whole buffer', payload: { codec: 5, data: buffer }, arrives: [5, 1, 2, 3, 4] },
  { when: 'codec 0', payload: { codec: 0, data: Uint8Array.of(1) }, arrives: [0, 1] },
])('a voice frame given as $when arrives with exactly its codec and bytes', ({ payload, arrives }) => {
  const { api, sent } = openPage()
  api.send(frame, payload)
  const [codec, ...bytes] = arrives
  expect(sent).toEqual([[frame, { codec, data: Uint8Array.from(bytes) }]])
})

// Only data of length zero is held back. A frame without any payload still passes.
test('an empty voice frame is not sent, and everything else is sent as it is', () => {
  const { api, sent } = openPage()
  api.send(frame, { data: new Uint8Array() })
  api.send(frame)
  api.send('other', { data: buffer })
  expect(sent).toEqual([
    [frame, undefined],
    ['other', { data: buffer }],
  ])
})
