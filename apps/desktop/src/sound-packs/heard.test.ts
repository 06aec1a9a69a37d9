import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { SAMPLE_RATE } from '@brondal/voice-engine/device.ts'
import { wavBytes } from '@brondal/voice-engine/sounds/testing.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer } from '../../../../scripts/pulseaudio.ts'
import { pokeClient } from '../server/pokes/pokes.ts'
import { openTestSession } from '../session/test-session.ts'
import { newUserDataFolder, startApp } from '../testing/app-driver.ts'
import { record, toneLevels } from '../testing/headset-sounds.ts'

/** What is heard can be told by its tone. */
const TONES: Partial<Record<SoundEventKey, number>> = {
  'connection.connected': 400,
  'user.joined.connect': 700,
  'user.poked.self': 1100,
  'user.left.disconnect': 1600,
}
const AUDIBLE = 0.02
const TONE_SECONDS = 3

test.runIf(hasPulseAudio())('people hear each thing once, in the voice that they have chosen', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const sound = newSoundServer()
  await sound.start()
  onTestFinished(sound.close)
  const server = await startVoiceServer()
  onTestFinished(server.close)
  const headset = await sound.plugHeadset('ada')
  const folder = await newUserDataFolder()
  const pack = join(folder, 'soundpacks/tones')
  mkdirSync(pack, { recursive: true })
  for (const [key, hertz] of Object.entries(TONES)) writeFileSync(join(pack, `${key}.wav`), tone(hertz))

  const ada = await startApp({ env: headset.env, folder })
  onTestFinished(async () => {
    await ada.close()
    rmSync(folder, { recursive: true })
  })
  await ada.page.waitForSelector('.app-main')
  const ask = (request: string, payload: unknown) =>
    ada.page.evaluate(`brondal.invoke('${request}', ${JSON.stringify(payload)})`)
  await ask('soundPacks.setActive', 'tones')

  const heard = record(sound.address, 'ada-ears.monitor')
  await ask('connection.connect', { address: `127.0.0.1:${server.port}`, nickname: 'Ada' })
  await delay(1500)
  const bert = openTestSession('Bert')
  await bert.connect(server.port)
  // A whole party comes with him.
  server.scene.addClients(Array.from({ length: 20 }, (_, at) => ({ nickname: `Guest ${at}` })))
  await delay(1500)
  await pokeClient(bert.session, 1, 'Tea?')
  await delay(1000)
  await bert.service.disconnect()

  const last = TONES['user.left.disconnect']!
  await soon(() => expect(secondsOf(last, heard({ goesOn: true }))).toBeGreaterThan(TONE_SECONDS / 2))
  const samples = heard()
  // On a busy machine a tone has gaps, and its beginning may get lost.
  const timesOf = (hertz: number) => Math.ceil((secondsOf(hertz, samples) - 0.5) / TONE_SECONDS)
  const times = Object.entries(TONES).map(([key, hertz]) => [key, timesOf(hertz)])
  expect(Object.fromEntries(times)).toEqual(Object.fromEntries(Object.keys(TONES).map((key) => [key, 1])))
})

/** So long that the last of the party come before it ends, on a busy machine too: later ones would rightly be heard. */
function tone(hertz: number): Uint8Array {
  const samples = Int16Array.from(
    { length: TONE_SECONDS * SAMPLE_RATE },
    (_, at) => 20_000 * Math.sin((2 * Math.PI * hertz * at) / SAMPLE_RATE),
  )
  return wavBytes({ data: new Uint8Array(samples.buffer) })
}

const secondsOf = (hertz: number, samples: Int16Array) =>
  toneLevels(samples, hertz).filter((level) => level > AUDIBLE).length / 100
