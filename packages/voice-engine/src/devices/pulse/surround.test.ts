/*
 * Plays a sound and a voice on a virtual sink with six channels and listens to four of them, each
 * through a source of its own. `heard` keeps the latest loudness in the order of SPEAKERS, and
 * `places` gives the expected ones in the same order.
 */
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer } from '../../../../../scripts/pulseaudio.ts'
import { loudness, tone } from '../../testing/sounds.ts'
import { openSoundSystem } from '../pulse.ts'

const SPEAKERS = ['front-left', 'front-center', 'rear-left', 'lfe']
const [SOUND, VOICE] = [0.21, 0.07]

test.runIf(hasPulseAudio())('on six speakers, voices have the places that people want', async () => {
  const server = newSoundServer()
  vi.stubEnv('PULSE_SERVER', server.address)
  onTestFinished(server.close)
  await server.start()
  const map = 'front-left,front-right,rear-left,rear-right,front-center,lfe'
  await server.pactl('load-module', 'module-null-sink', 'sink_name=room', 'channels=6', `channel_map=${map}`)
  for (const speaker of SPEAKERS) {
    const ear = [
      `source_name=${speaker}`,
      'master=room.monitor',
      'channels=1',
      'channel_map=mono',
      'remix=no',
    ]
    // Each source takes the one channel of the room's monitor that it is named after, and remix=no
    // keeps the others out of it.
    await server.pactl('load-module', 'module-remap-source', ...ear, `master_channel_map=${speaker}`)
  }

  const told = vi.fn()
  const system = openSoundSystem(told)
  onTestFinished(system.close)
  await soon(() => expect(told.mock.lastCall?.[0].outputs).toHaveLength(1))
  const heard = SPEAKERS.map(() => 0)
  for (const [at, speaker] of SPEAKERS.entries()) {
    const hear = (block: Float32Array) => {
      heard[at] = loudness(block)
    }
    await (await system.openInput(`ma-pulse-in:${speaker}`, hear, vi.fn())).start()
  }

  // In surround, front-left carries both tones: the root of 0.21² + 0.07² is about 0.221. The
  // check allows 0.005, so the sound alone at 0.21 would fail.
  for (const { mode, places } of [
    { mode: 'center', places: [SOUND, VOICE, 0, 0] },
    { mode: 'surround', places: [Math.hypot(SOUND, VOICE), VOICE, VOICE, 0] },
  ] as const) {
    // The two frequencies differ, so the loudnesses add up as squares wherever both are heard.
    const [playSound, playVoice] = [tone(400), tone(1000, 0.1)]
    const fill = (block: Float32Array, voices?: Float32Array) => {
      playSound(block)
      playVoice(voices!)
    }
    const room = await system.openOutput('ma-pulse-out:room', fill, vi.fn(), mode)
    await room.start()
    await soon(() => expect(heard).toEqual(places.map((place) => expect.closeTo(place, 2))))
    // Closed before the next mode, or both streams would sound in the room together.
    room.close()
  }
})
