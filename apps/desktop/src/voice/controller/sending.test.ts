/*
 * Checks that the microphone's way to others opens only for a decision that is still current. The
 * closings stand for the engine's count: each close_gate raises it, which outdates every opening
 * decided before.
 */
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { expect, test } from 'vitest'
import { createVoiceController } from './controller.ts'
import { isSendEnabled, setSendEnabled } from './sending.ts'

test('speech goes where the last decision says, and an older one opens nothing', async () => {
  const told: unknown[] = []
  let closings = 0
  const engine: Partial<AudioEngine> = {
    decision: () => closings,
    open_gate: async ({ audience }) => void told.push(audience),
    close_gate() {
      closings += 1
      told.push('nobody')
    },
  }
  const controller = createVoiceController(engine as AudioEngine)
  const before = closings
  await setSendEnabled(controller, null)
  // It was decided at 0, but the null before it has closed the gate and raised the count to 1, so
  // open_gate is not called.
  await setSendEnabled(controller, { audience: 'channel', decision: before })
  expect([told.splice(0), isSendEnabled(controller)]).toEqual([['nobody'], false])

  const decision = closings
  const whisper = { clientIds: [7], channelIds: [] }
  await setSendEnabled(controller, { audience: 'channel', decision })
  await setSendEnabled(controller, { audience: whisper, decision })
  // Whoever speaks is not interrupted by somebody who decides the same once more.
  await setSendEnabled(controller, { audience: { ...whisper }, decision })
  expect([told, isSendEnabled(controller)]).toEqual([['channel', whisper], true])

  // Another server was bound.
  closings += 1
  // The opening is still kept with decision 1, but the engine is at 2.
  expect(isSendEnabled(controller)).toBe(false)
})
