// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

test('people talk to nobody as long as the echo test is open, whether it runs or not', async () => {
  const { invoke } = connectBridge()
  // Keeps the order of the calls, so a stop before its start would show.
  const told = () => invoke.mock.calls.map(([name]) => name).filter((name) => name.endsWith('MicrophoneTest'))
  resetStore({ echoTestOpen: true })
  const page = await drawDialogs()
  // Nobody has pressed the start button yet: opening the dialog is enough.
  expect(told()).toEqual(['voice.startMicrophoneTest'])
  // Browsers send this event to a dialog when people press Escape.
  await fire(page.querySelector('dialog')!, new Event('cancel', { cancelable: true }))
  expect(told()).toEqual(['voice.startMicrophoneTest', 'voice.stopMicrophoneTest'])
})
