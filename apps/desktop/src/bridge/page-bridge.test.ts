import { afterEach, expect, test, vi } from 'vitest'
import publishBridge from './page-bridge.ts'

afterEach(() => vi.unstubAllGlobals())

/** Runs the script as a page does, and answers what it publishes there. */
function openPage(hash: string) {
  const location = { hash }
  const page = new EventTarget()
  vi.stubGlobal('location', location)
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  const send = vi.fn()
  const exposeInMainWorld = vi.fn()
  publishBridge({
    contextBridge: { exposeInMainWorld },
    ipcRenderer: { invoke: vi.fn(), on: vi.fn(), send },
    webUtils: { getPathForFile: vi.fn() },
    args: ['chat.send'],
  })
  const [[name, api]] = exposeInMainWorld.mock.calls as [[string, { send: typeof send; served: string[] }]]
  const changeHash = (next: string) => {
    location.hash = next
    page.dispatchEvent(new Event('hashchange'))
  }
  return { name, api, sent: send.mock.calls, changeHash }
}

test('the main process hears which tab a window is for before it hears of any request', () => {
  const { name, api, sent, changeHash } = openPage('#files?connectionId=1')
  changeHash('#files?connectionId=2')
  expect([name, api.served, sent]).toEqual([
    'brondal',
    ['chat.send'],
    [
      ['bridge.fragment', '#files?connectionId=1'],
      ['bridge.fragment', '#files?connectionId=2'],
    ],
  ])
})

const buffer = Uint8Array.of(1, 2, 3, 4).buffer
const frame = 'voice.sendFrame'

test.each([
  { when: 'a slice', payload: { data: new Uint8Array(buffer, 1, 2), by: 'me' }, arrives: [4, 2, 3] },
  { when: 'a whole buffer', payload: { codec: 5, data: buffer }, arrives: [5, 1, 2, 3, 4] },
  { when: 'codec 0', payload: { codec: 0, data: Uint8Array.of(1) }, arrives: [0, 1] },
])('a voice frame given as $when arrives with exactly its codec and bytes', ({ payload, arrives }) => {
  const { api, sent } = openPage('')
  api.send(frame, payload)
  const [codec, ...bytes] = arrives
  expect(sent.slice(1)).toEqual([[frame, { codec, data: Uint8Array.from(bytes) }]])
})

test('an empty voice frame is not sent, and everything else is sent as it is', () => {
  const { api, sent } = openPage('')
  api.send(frame, { data: new Uint8Array() })
  api.send(frame)
  api.send('other', { data: buffer })
  expect(sent.slice(1)).toEqual([
    [frame, undefined],
    ['other', { data: buffer }],
  ])
})
