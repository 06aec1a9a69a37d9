/*
 * Plays beeps into the microphone of a virtual headset and measures how much later they come out
 * of its speakers, while the settings window plays the microphone back. One listener sits at the
 * microphone and one at the monitor of the speakers, and the result is the median of the
 * differences.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { newSoundServer } from '../../../scripts/pulseaudio.ts'
import { startApp } from '../src/testing/app-driver.ts'
import { beep, listenForBeeps } from '../src/testing/headset-sounds.ts'

const BEEPS = 15

/** One's own voice in the microphone test of the settings. */
export default async function () {
  const sound = newSoundServer()
  await sound.start()
  const { env } = await sound.plugHeadset('ada')
  const app = await startApp({ env })
  const stopBeeping = beep(sound.address, 'ada-voice')
  try {
    await app.page.waitForSelector('.app-main')
    await app.page.evaluate(openMicrophonePage)
    const settings = await app.pageOf('settings')
    // The button is in the row directly after the block with the level meter.
    await (await settings.waitForSelector('.wide:has(.level-meter) + .settings-row button:enabled'))!.click()
    // A device that was idle starts late.
    await delay(3000)
    const mouth = listenForBeeps(sound.address, 'ada-mouth')
    const ears = listenForBeeps(sound.address, 'ada-ears.monitor')
    await delay(BEEPS * 1000)
    mouth.close()
    ears.close()
    // A beep at 2,000 and the next sound in the ears at 2,060 give 60 ms. A beep that nothing
    // follows is left out.
    const late = mouth.heardAt.flatMap((saidAt) => {
      const heardAt = ears.heardAt.find((at) => at > saidAt)
      return heardAt ? heardAt - saidAt : []
    })
    // Without a single pair the result is NaN, not a delay of 0.
    const median = late.toSorted((a, b) => a - b)[late.length >> 1] ?? Number.NaN
    return [{ name: "one's own voice from microphone to ear", value: median, unit: 'ms', aim: 'under 100' }]
  } finally {
    // The sound server goes last, as the player and the app still use it.
    stopBeeping()
    await app.close()
    await sound.close()
  }
}

async function openMicrophonePage() {
  localStorage.setItem('brondal.settings.audio.micTestMonitor', 'true')
  await window.brondal.invoke('app.openSettingsWindow', { page: 'microphone' })
}

// What the function that runs in the page finds there.
declare const localStorage: { setItem(key: string, value: string): void }
declare const window: { brondal: { invoke(name: string, payload: unknown): Promise<unknown> } }
