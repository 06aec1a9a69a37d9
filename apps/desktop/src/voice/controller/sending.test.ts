import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { expect, test } from 'vitest'
import type { ControllerCore } from '../contract.ts'
import { createSending } from './sending.ts'

test('speech goes where the last decision says, and an older one opens nothing', async () => {
  const told: unknown[] = []
  let closings = 0
  const engine: Partial<AudioEngine> = {
    on: () => () => {},
    decision: () => closings,
    open_gate: async ({ audience }) => void told.push(audience),
    close_gate() {
      closings += 1
      told.push('nobody')
    },
  }
  const sending = createSending({ engine } as ControllerCore)
  const before = sending.sendDecision()
  await sending.setSendEnabled(null)
  await sending.setSendEnabled({ audience: 'channel', decision: before })
  expect([told.splice(0), sending.isSendEnabled()]).toEqual([['nobody'], false])

  const decision = sending.sendDecision()
  const whisper = { clientIds: [7], channelIds: [] }
  await sending.setSendEnabled({ audience: 'channel', decision })
  await sending.setSendEnabled({ audience: whisper, decision })
  // Whoever speaks is not interrupted by somebody who decides the same once more.
  await sending.setSendEnabled({ audience: { ...whisper }, decision })
  expect([told, sending.isSendEnabled()]).toEqual([['channel', whisper], true])

  // Another server was bound.
  closings += 1
  expect(sending.isSendEnabled()).toBe(false)
})
