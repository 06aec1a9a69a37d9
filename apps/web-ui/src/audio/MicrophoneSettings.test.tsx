// @vitest-environment jsdom
import { act, useState } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, type } from '../testing/draw.tsx'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import { MicrophoneSettings } from './MicrophoneSettings.tsx'

beforeEach(() => {
  localStorage.clear()
  connectSoundDevices()
})

const headset = { id: 'ma-pulse-in:headset', name: 'Headset', driver: 'PulseAudio', isDefault: true }

/** Somebody at their settings, with the voice engine running. */
async function openPage() {
  let voice = useClientStore.getInitialState().voiceState
  const bridge = connectBridge((name, payload) => {
    if (name === 'voice.getState') return voice
    if (name === 'voice.listDevices') return { inputs: [headset], outputs: [] }
    if (name !== 'voice.setVoiceActivation') return
    const { enabled: voiceActivation, ...mode } = payload as { enabled: boolean; threshold: number }
    voice = { ...voice, ...mode, voiceActivation, activationThreshold: mode.threshold }
    bridge.emit('voice.stateChanged', voice)
  })
  let leave = () => {}
  function Window() {
    const [isShown, show] = useState(true)
    leave = () => show(false)
    return isShown && <MicrophoneSettings />
  }
  const page = await draw(<Window />)
  const button = (text: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)!
  return {
    ...bridge,
    page,
    leave: () => act(async () => leave()),
    choose: (mode: number) =>
      act(async () => page.querySelectorAll<HTMLElement>('[type="radio"]')[mode]!.click()),
    press: (text: string) => act(async () => button(text).click()),
    hear: (level: number) => act(async () => bridge.emit('voice.microphoneLevel', { level })),
    marker: () => page.querySelector<HTMLInputElement>('.level-meter input'),
    shownLevel: () => Number.parseFloat(page.querySelector<HTMLElement>('.track span')!.style.scale),
    tests: () =>
      bridge.invoke.mock.calls.map(([name]) => name).filter((name) => name.endsWith('MicrophoneTest')),
  }
}

test('whoever opens the page changes nothing', async () => {
  const { invoke } = await openPage()
  expect(new Set(invoke.mock.calls.map(([name]) => name))).toEqual(
    new Set(['voice.getState', 'voice.listDevices']),
  )
  expect(localStorage).toHaveLength(0)
})

test('a test runs on while people change the threshold, and ends with the page', async () => {
  const { page, press, hear, choose, marker, shownLevel, tests, leave } = await openPage()
  await press('Test starten')
  await hear(100)
  expect([shownLevel(), marker()]).toEqual([0.65, null])

  await choose(2)
  await act(() => new Promise((resolve) => setTimeout(resolve, 60)))
  expect(page.textContent).toContain('Übertragung aktiv')
  await type(marker()!, '30')
  expect(page.textContent).toContain('Pegel unter dem Schwellwert')
  expect([shownLevel(), tests()]).toEqual([0.65, ['voice.startMicrophoneTest']])
  await leave()
  expect(tests()).toEqual(['voice.startMicrophoneTest', 'voice.stopMicrophoneTest'])
})
