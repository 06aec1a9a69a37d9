// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import { playBackMicrophone } from './echo-test.ts'

/**
 * Stands in for the source and gain nodes. connect must return its argument, as Web Audio does, or
 * the chained calls in playBackMicrophone would break.
 */
class Node {
  connect = (next: unknown) => next
}

test.each([
  { when: 'people close the dialog while it opens', closesEarly: true },
  { when: 'they stop it' },
  { when: 'the microphone is unplugged', isUnplugged: true },
])('nothing stays open when $when', async ({ closesEarly, isUnplugged }) => {
  const track = Object.assign(new EventTarget(), { stop: vi.fn() })
  // Settled by hand, so that the dialog can close before the microphone is there.
  const stream = Promise.withResolvers<unknown>()
  const close = vi.fn(async () => {})
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: () => stream.promise } })
  vi.stubGlobal('MediaStreamAudioSourceNode', Node)
  vi.stubGlobal('GainNode', Node)
  vi.stubGlobal(
    'AudioContext',
    class {
      close = close
      resume = async () => {}
    },
  )
  const closing = new AbortController()
  const playing = playBackMicrophone(closing.signal)
  if (closesEarly) closing.abort()
  stream.resolve({ getAudioTracks: () => [track] })
  await soon(() => expect(track.stop).toHaveBeenCalledTimes(closesEarly ? 1 : 0))
  if (isUnplugged) track.dispatchEvent(new Event('ended'))
  else closing.abort()
  await (isUnplugged ? expect(playing).rejects.toThrow() : playing)
  // Each way out passes through the same finally, so track and context end exactly once, and the
  // later abort adds nothing.
  expect([track.stop.mock.calls.length, close.mock.calls.length]).toEqual([1, 1])
  // The dialog ends it in any case.
  closing.abort()
})
