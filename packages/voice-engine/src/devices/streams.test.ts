import { expect, onTestFinished, test, vi } from 'vitest'
import type { AudioNews, StreamStatus } from '../messages.ts'
import { memoryDevices } from '../testing/memory-devices.ts'
import { createStreams } from './streams.ts'

/** Two backends, and what is heard from the microphones of both. */
function openStreams() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const pulse = memoryDevices()
  const alsa = memoryDevices()
  const news = { devices_changed: vi.fn(), streams_changed: vi.fn(), microphone_silent: vi.fn() }
  const heard = new Set<number>()
  const streams = createStreams({
    news: news as unknown as AudioNews,
    hear: (block) => heard.add(Math.round(block[0]! * 10)),
    fill: (block) => block.fill(0.5),
    loadBackend: async (backend) => (backend === 'alsa' ? alsa : pulse).openSoundSystem,
  })
  onTestFinished(streams.close)

  const plugMicrophone = ({ plugInput }: typeof pulse, id: string, sample: number) => {
    const device = plugInput(id, { isExclusive: id.includes(':hw:') })
    device.sound = (block) => block.fill(sample / 10)
    return device
  }
  return {
    ...streams,
    pulse,
    alsa,
    news,
    plugMicrophone,
    /** Of which microphones blocks come now. */
    listen(): number[] {
      heard.clear()
      pulse.clock.run(50)
      alsa.clock.run(50)
      return [...heard]
    },
    status: () => news.streams_changed.mock.lastCall as [StreamStatus | null, StreamStatus | null],
  }
}

test('a microphone is heard until the next one runs, and goes on when that fails', async () => {
  const { pulse, plugMicrophone, listen, status, ...streams } = openStreams()
  plugMicrophone(pulse, 'desk', 1)
  const headset = plugMicrophone(pulse, 'headset', 2)
  const broken = plugMicrophone(pulse, 'broken', 3)
  await streams.set_capture_device('desk')
  expect(listen()).toEqual([])
  const speech = new AbortController()
  await streams.runMicrophone(speech.signal)
  expect(listen()).toEqual([1])

  const ready = Promise.withResolvers<void>()
  headset.ready = ready.promise
  const switching = streams.set_capture_device('headset')
  await vi.advanceTimersByTimeAsync(1000)
  expect(listen()).toEqual([1])
  ready.resolve()
  await switching
  expect(listen()).toEqual([2])

  broken.ready = Promise.reject(new Error('Device unavailable'))
  await expect(streams.set_capture_device('broken')).rejects.toThrow('Device unavailable')
  expect(listen()).toEqual([2])

  broken.ready = new Promise(() => {})
  const hanging = expect(streams.set_capture_device('broken')).rejects.toThrow(
    'recorder start timed out after 5000ms',
  )
  await vi.advanceTimersByTimeAsync(5000)
  await hanging
  expect(listen()).toEqual([2])
  expect(status()[0]).toEqual({ deviceId: 'headset', state: 'running' })
})

test('the microphone runs as long as anybody needs it, from when there is one', async () => {
  const { pulse, plugMicrophone, listen, status, ...streams } = openStreams()
  const [speech, recording] = [new AbortController(), new AbortController()]
  await expect(streams.runMicrophone(speech.signal)).rejects.toThrow()
  plugMicrophone(pulse, 'desk', 1)
  await streams.set_capture_device('desk')
  expect(listen()).toEqual([1])

  await streams.runMicrophone(recording.signal)
  speech.abort()
  expect(listen()).toEqual([1])
  recording.abort()
  expect(listen()).toEqual([])
  expect(status()).toEqual([{ deviceId: 'desk', state: 'resting' }, null])
})

test('ten seconds of nothing but zeros are told, each time that there was a sound before', async () => {
  const { pulse, plugMicrophone, news, ...streams } = openStreams()
  const desk = plugMicrophone(pulse, 'desk', 0)
  await streams.set_capture_device('desk')
  const tellsAfter = (ms: number) => {
    pulse.clock.run(ms)
    return news.microphone_silent.mock.calls.length
  }
  for (const _ of ['one word', 'another one']) {
    const speech = new AbortController()
    await streams.runMicrophone(speech.signal)
    expect(tellsAfter(4990)).toBe(0)
    speech.abort()
  }
  await streams.runMicrophone(new AbortController().signal)
  expect([tellsAfter(10), tellsAfter(20), tellsAfter(60_000)]).toEqual([0, 1, 1])

  desk.sound = (block) => block.fill(1e-6)
  expect(tellsAfter(60_000)).toBe(1)
  desk.sound = () => {}
  expect(tellsAfter(10_000)).toBe(2)

  await streams.set_capture_device(null)
  expect(news.streams_changed).toHaveBeenLastCalledWith(null, null)
})

test('a change of the backend cuts nobody off', async () => {
  const { pulse, alsa, plugMicrophone, listen, news, status, ...streams } = openStreams()
  plugMicrophone(pulse, 'desk', 1)
  plugMicrophone(alsa, 'ma-alsa-in:hw:1,0', 2)
  await streams.set_capture_device('desk')
  await streams.runMicrophone(new AbortController().signal)

  streams.set_capture_backend('alsa')
  await vi.advanceTimersByTimeAsync(0)
  expect(news.devices_changed.mock.lastCall![0].inputs.at(-1).id).toBe('ma-alsa-in:hw:1,0')
  expect(listen()).toEqual([1])
  const switching = streams.set_capture_device('ma-alsa-in:hw:1,0')
  await vi.advanceTimersByTimeAsync(0)
  expect(listen()).toEqual([2])
  await switching

  // The sound server gets the card only when we have let it go.
  streams.set_capture_backend('auto')
  const back = streams.set_capture_device('desk')
  await vi.advanceTimersByTimeAsync(0)
  expect(listen()).toEqual([])
  await back
  expect(listen()).toEqual([1])
})

test('a device without blocks is told, and so is one that has gone', async () => {
  const { pulse, listen, status, ...streams } = openStreams()
  await streams.set_playback_device('ears')
  pulse.ears.isStalled = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(status()[1]).toEqual({ deviceId: 'ears', state: 'stalled' })
  pulse.ears.isStalled = false
  listen()
  expect(status()[1]).toEqual({ deviceId: 'ears', state: 'running' })

  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  pulse.unplug(pulse.ears)
  expect(warn).toHaveBeenCalledOnce()
  expect(status()).toEqual([null, null])
})
