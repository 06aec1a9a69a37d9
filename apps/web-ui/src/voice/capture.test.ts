/*
 * Runs the engine's capture against faked sound devices and counts the packets that come out. One
 * test feeds frames of a given loudness and checks what mute and voice activation let through; the
 * other lets several starts overlap. A new engine is made for each test and closed before the
 * fakes are taken away.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import type { CaptureOptions } from './capture.ts'
import { createWebAudioOpusEngine, type WebAudioOpusEngine } from './engine.ts'
import { FRAME_SAMPLES } from './voice-format.ts'

let sound: ReturnType<typeof connectSoundDevices>
let engine: WebAudioOpusEngine
beforeEach(() => {
  sound = connectSoundDevices()
  engine = createWebAudioOpusEngine()
})
afterEach(async () => {
  await engine.close()
  vi.unstubAllGlobals()
})

/**
 * All samples are equal, so the root mean square is the volume itself.
 */
const frame = (volume: number) => new Float32Array(FRAME_SAMPLES).fill(volume)
const openOnes = () => sound.microphones.filter(({ isOpen }) => isOpen).map(({ deviceId }) => deviceId)

// In the last row, the first 0.1 sends itself and five held frames, 6 in all. Of the 27 quiet
// frames after it, 25 still go out and two are held, so the next 0.1 sends 3.
test.each<{ options: Partial<CaptureOptions>; volumes: number[]; sent: number[] }>([
  { options: {}, volumes: [0.5, 0], sent: [1, 1] },
  { options: { muted: true }, volumes: [0.5], sent: [0] },
  // 0.05 counts as 50 percent. With a word comes the moment before it.
  { options: { voiceActivation: true }, volumes: [0.049, 0.051, 0.049], sent: [0, 2, 1] },
  { options: { voiceActivation: true, activationThreshold: 0.2 }, volumes: [0.19, 0.21], sent: [0, 2] },
  { options: { voiceActivation: true, activationThreshold: 150 }, volumes: [0.9, 1], sent: [0, 2] },
  {
    options: { voiceActivation: true },
    volumes: [...Array(9).fill(0), 0.1, ...Array(27).fill(0), 0.1],
    sent: [...Array(9).fill(0), 6, ...Array(25).fill(1), 0, 0, 3],
  },
])('with $options, sounds of $volumes are sent: $sent', async ({ options, volumes, sent }) => {
  const packets: Uint8Array[] = []
  const levels: number[] = []
  const onFrame = (packet: Uint8Array) => void packets.push(packet)
  await engine.startCapture({
    deviceId: '',
    ...options,
    onFrame,
    onLevel: (level) => void levels.push(level),
  })
  const counts = volumes.map((volume) => {
    const before = packets.length
    sound.microphones[0]!.hear(frame(volume))
    return packets.length - before
  })
  // The level is told once for each frame, also when muted or too quiet to be sent.
  expect([counts, levels.length]).toEqual([sent, volumes.length])
})

test('of several starts, only the last one has a microphone', async () => {
  const slow = Promise.withResolvers<void>()
  const gone = new Error('unplugged')
  // The first start waits, the second fails, the third opens normally.
  sound.openMicrophone.mockReturnValueOnce(slow.promise).mockRejectedValueOnce(gone)
  const sent = vi.fn()
  const starts = ['slow', 'unplugged', 'last'].map((deviceId) =>
    engine.startCapture({ deviceId, onFrame: () => sent(deviceId) }),
  )
  slow.resolve()
  // The second start does not reject, although its microphone failed: a later start had already
  // replaced it.
  await Promise.all(starts)
  expect(openOnes()).toEqual(['last'])
  for (const microphone of sound.microphones) microphone.hear(frame(0.5))
  expect(sent.mock.calls).toEqual([['last']])

  engine.stopCapture()
  sound.microphones.at(-1)!.hear(frame(0.5))
  expect([openOnes(), sent.mock.calls.length]).toEqual([[], 1])

  sound.openMicrophone.mockRejectedValueOnce(gone)
  // The same error gets through here, since no other start has taken its place.
  await expect(engine.startCapture({ deviceId: 'unplugged', onFrame: sent })).rejects.toBe(gone)
})
