// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { webAddressOf } from '../pictures/testing.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { RemoteIcon } from './RemoteIcon.tsx'

const image = { status: 'loaded', url: 'data:image/png;base64,AA==' }
/**
 * Without `isTemporary` an error is final for the icon: the table below expects one request for
 * this answer, but two after `timeout`.
 */
const missing = { status: 'error', errorMessage: 'file not found' }
const timeout = { status: 'error', errorMessage: 'connect ETIMEDOUT', isTemporary: true }

beforeEach(() => {
  // `home` is the connection that the expected calls name as their last argument.
  resetStore({ activeConnectionId: 'home' })
  vi.useFakeTimers()
})
afterEach(() => {
  // Fake timers would otherwise stay in place after the test.
  vi.useRealTimers()
})

/** A server that gives these answers one after the other, the last one for ever. */
function serve(...answers: unknown[]) {
  // The last answer is never shifted out, so `serve(missing, image)` gives `missing` once and
  // `image` from then on.
  const main = connectBridge(() => (answers.length > 1 ? answers.shift() : answers[0]))
  main.served.push('serverIcons.resolve')
  return main
}
/**
 * Moves the fake clock inside `act`, so React has drawn the results when it resolves. `pass(0)`
 * only lets through what is already due.
 */
const pass = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms))

// The third row holds an image that is never reached: after one retry the icon is given up, so two
// requests are made and nothing is shown.
test.each([
  { when: 'it is there', answers: [image], asked: 1, shown: 1 },
  { when: 'the server needs a second try', answers: [timeout, image], asked: 2, shown: 1 },
  { when: 'the second try fails, too', answers: [timeout, timeout, image], asked: 2, shown: 0 },
  { when: 'the server has no such icon', answers: [missing, image], asked: 1, shown: 0 },
])('an icon is asked for $asked times when $when', async ({ answers, asked, shown }) => {
  const { invoke } = serve(...answers)
  const page = await draw(<RemoteIcon iconId={-2} serverUniqueId="server=" />)
  await pass(5000)
  // The id goes out unsigned: -2 >>> 0 is 4294967294.
  expect(invoke.mock.calls).toEqual(
    Array(asked).fill(['serverIcons.resolve', { iconId: 4_294_967_294 }, 'home']),
  )
  expect(page.querySelectorAll('img')).toHaveLength(shown)
})

test('many rows share one request, and a new image reaches all of them', async () => {
  const { invoke, emit } = serve(image, { ...image, url: 'data:image/png;base64,BB==' })
  const page = await draw(
    ['a', 'b', 'c'].map((row) => <RemoteIcon key={row} iconId={2000} serverUniqueId="server=" />),
  )
  await pass(0)
  expect(invoke).toHaveBeenCalledTimes(1)
  // The change makes the shared entry ask again, and the second answer, ending in `BB==`, has to
  // replace the image in all three rows.
  await act(async () => emit('serverIcons.changed', { iconId: 2000, action: 'uploaded' }))
  await pass(0)
  expect([...page.querySelectorAll('img')].map(({ src }) => src)).toEqual(
    Array(3).fill('data:image/png;base64,BB=='),
  )
})

// The first row gets `missing` and shows nothing. Drawing the second row asks again and gets the
// image, which must then reach the first row too.
test('an icon that was missing appears everywhere as soon as somebody new bears it', async () => {
  serve(missing, image)
  const icon = <RemoteIcon iconId={2000} serverUniqueId="server=" />
  const rows = [await draw(icon)]
  await pass(0)
  rows.push(await draw(icon))
  await pass(0)
  expect(rows.map((row) => row.querySelectorAll('img').length)).toEqual([1, 1])
})

// Icon id and unique id stay the same and only the active connection changes, so an image kept by
// those two alone would show the wrong server's icon.
test('each server shows its own icon, whatever unique id it claims', async () => {
  const { invoke } = serve(image, { ...image, url: 'data:image/png;base64,BB==' })
  const page = await draw(<RemoteIcon iconId={2000} serverUniqueId="server=" />)
  await pass(0)
  await act(async () => useClientStore.setState({ activeConnectionId: 'other' }))
  await pass(0)
  expect(page.querySelector('img')!.src).toBe('data:image/png;base64,BB==')
  expect(invoke.mock.lastCall).toEqual(['serverIcons.resolve', { iconId: 2000 }, 'other'])
})

// Of the four only 500 leads to a sprite. 700 has none, 0 means no icon, and 5000 can't be asked
// for without a server's unique id.
test('groups that every server has bear icons of our own', async () => {
  const { invoke } = serve(image)
  const page = await draw([
    <RemoteIcon key="own" iconId={500} />,
    <RemoteIcon key="unknown" iconId={700} />,
    <RemoteIcon key="none" iconId={0} serverUniqueId="server=" />,
    <RemoteIcon key="no server" iconId={5000} />,
  ])
  expect([...page.querySelectorAll('use')].map((use) => use.getAttribute('href'))).toEqual([
    '#client-group_500',
  ])
  expect(invoke).not.toHaveBeenCalled()
})

test('a badge whose address names the wrong file type is looked for under the others', async () => {
  const page = await draw(<RemoteIcon url="https://forum.example/badge.png?v=1" title="Helper" />)
  const badge = page.querySelector('img')!
  const tried: string[] = []
  // Each failed load moves the picture on to the next file type, with the query kept. It hides
  // itself once none is left, which ends the loop.
  while (!badge.hidden) {
    tried.push(webAddressOf(badge)!.replace('https://forum.example/badge.', ''))
    await fire(badge, new Event('error'))
  }
  expect(tried).toEqual(['png?v=1', 'svg?v=1', 'webp?v=1', 'jpg?v=1', 'gif?v=1'])
})
