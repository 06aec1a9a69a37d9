/*
 * Runs the choice of a device against a real sound server with two headsets, and reads back which
 * sink is the default afterwards. The steps share that server, so each expectation builds on the
 * default that the previous one left.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer } from '../../../../../scripts/pulseaudio.ts'
import { applyPulseDefaultForDeviceSelection } from './pulse-default.ts'

const device = (id: string, driver: string) => ({ id, name: id, driver, isDefault: false })

test.runIf(hasPulseAudio())(
  'only without the sound server, a choice moves the default of the desktop',
  async () => {
    const server = newSoundServer()
    onTestFinished(server.close)
    vi.stubEnv('PULSE_SERVER', server.address)
    onTestFinished(() => void vi.unstubAllEnvs())
    await server.start()
    await server.plugHeadset('ada')
    await server.plugHeadset('bert')

    const choose = async (id: string, list: ReturnType<typeof device>[]) => {
      await applyPulseDefaultForDeviceSelection('sink', { id, name: '' }, list)
      return server.pactl('get-default-sink')
    }
    const cards = [device('ma-alsa-out:default', 'ALSA'), device('ma-alsa-out:hw:1,0', 'ALSA')]
    // A PulseAudio device in the list ends the call early, so bert-ears does not become the
    // default.
    expect(await choose('ma-pulse-out:bert-ears', [device('ma-pulse-out:ada-ears', 'PulseAudio')])).toBe(
      'ada-ears',
    )
    expect(await choose('ma-alsa-out:hw:1,0', cards)).toBe('ada-ears')
    // With ALSA cards alone the id resolves as a fallback, and pactl sets bert-ears.
    expect(await choose('ma-pulse-out:bert-ears', cards)).toBe('bert-ears')
  },
)
