import { z } from 'zod'
import { anyTabRequest, event, request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { WhisperErrorEventSchema, WhisperHoldBindingSchema, WhisperTargetSchema } from './records.ts'

const backgroundCapable = z.object({ backgroundCapable: z.boolean() })

export const whisper = {
  'voice.setWhisperTarget': anyTabRequest(WhisperTargetSchema, WhisperTargetSchema),
  'voice.stopWhisper': anyTabRequest(nothing, nothing),
  'voice.setWhisperHeld': anyTabRequest(z.boolean(), nothing),
  'voice.configureWhisperHolds': request(
    z.object({ holds: z.array(WhisperHoldBindingSchema) }),
    backgroundCapable,
  ),

  'voice.whisperFailed': event(WhisperErrorEventSchema),
}
