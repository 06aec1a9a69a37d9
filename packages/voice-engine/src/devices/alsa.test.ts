/*
 * Checks how two kernel listings become device lists, and then, where PulseAudio and its ALSA
 * plugin are there, plays a tone through a sound server started for the test and records it again.
 * The second test depends on its order: first sound passes, then the microphone goes, then the
 * server dies, and each step takes away what the one before still needed.
 */
import { existsSync } from 'node:fs'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer } from '../../../../scripts/pulseaudio.ts'
import { loudness, tone } from '../testing/sounds.ts'
import { alsaDevices } from './alsa/device-list.ts'
import { openSoundSystem } from './alsa.ts'

test('sound cards are listed after the default, each direction by itself', () => {
  const cards = [
    ' 0 [PCH            ]: HDA-Intel - HDA Intel PCH',
    '                      HDA Intel PCH at 0xdf340000 irq 129',
    ' 2 [Headset        ]: USB-Audio - Jabra - EVOLVE 20',
    '                      GN Netcom A/S Jabra EVOLVE 20 at usb-0000:00:14.0-3, full speed',
  ]
  // The numbers in front are card and device: 02-00 becomes hw:2,0 and finds its card name in the
  // line that begins with 2. HDMI has no capture part, so it is missing from the inputs below.
  const pcms = [
    '00-00: ALC3246 Analog : ALC3246 Analog : playback 1 : capture 1',
    '00-03: HDMI 0 : HDMI 0 : playback 1',
    '02-00: USB Audio : USB Audio : playback 1 : capture 1',
  ]
  const { inputs, outputs } = alsaDevices(cards.join('\n'), pcms.join('\n'))
  expect(outputs.map(({ id, name, isDefault, isExclusive }) => [id, name, isDefault, isExclusive])).toEqual([
    ['ma-alsa-out:default', 'default', true, false],
    ['ma-alsa-out:hw:0,0', 'HDA Intel PCH: ALC3246 Analog (hw:0,0)', false, true],
    ['ma-alsa-out:hw:0,3', 'HDA Intel PCH: HDMI 0 (hw:0,3)', false, true],
    ['ma-alsa-out:hw:2,0', 'Jabra - EVOLVE 20: USB Audio (hw:2,0)', false, true],
  ])
  expect(inputs.map(({ id }) => id)).toEqual(['ma-alsa-in:default', 'ma-alsa-in:hw:0,0', 'ma-alsa-in:hw:2,0'])
})

// Without a sound card, ALSA can be tried through the plugin that leads to PulseAudio.
const hasPlugin = hasPulseAudio() && existsSync('/etc/alsa/conf.d/50-pulseaudio.conf')
test.runIf(hasPlugin)('what is played through ALSA is heard through it', async () => {
  const server = newSoundServer()
  onTestFinished(server.close)
  await server.start()
  const { env } = await server.plugHeadset('ada')
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value)
  // A monitor gives back what its sink plays, so the tone can be recorded without a real
  // microphone.
  vi.stubEnv('PULSE_SOURCE', 'ada-ears.monitor')
  onTestFinished(() => void vi.unstubAllEnvs())

  const system = openSoundSystem(() => {})
  onTestFinished(system.close)
  await expect(
    system.openOutput(
      'ma-alsa-out:nothing',
      () => {},
      () => {},
    ),
  ).rejects.toThrow('No such')
  const lost = vi.fn()
  let heard = 0
  const speakers = await system.openOutput('ma-alsa-out:pulse', tone(440), lost)
  const microphone = await system.openInput(
    'ma-alsa-in:pulse',
    (block) => {
      heard = loudness(block)
    },
    lost,
  )
  await speakers.start()
  await microphone.start()
  // Two digits allow a difference of less than 0.005. `heard` keeps only the loudness of the
  // latest block.
  await soon(() => expect(heard).toBeCloseTo(0.21, 2))
  // A stop closes the PCM, so the next start has to open a new one. The stream stays with the
  // guard meanwhile, and is still told when the microphone goes.
  microphone.stop()
  await microphone.start()

  await server.pactl('unload-module', 'module-remap-source')
  await soon(() => expect(lost).toHaveBeenCalledWith('There is no microphone'))
  await expect(system.openInput('ma-alsa-in:pulse', vi.fn(), vi.fn())).rejects.toThrow('no microphone')

  // The microphone is closed already and has had its one call, so the second must come from the
  // speakers, which cannot recover without their server.
  await server.signal('SIGKILL')
  await soon(() => expect(lost).toHaveBeenCalledTimes(2))
})
