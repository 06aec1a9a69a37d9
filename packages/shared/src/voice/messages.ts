import { z } from 'zod'
import { anyTabRequest, event, request, send } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import {
  IncomingVoiceFrameSchema,
  OutgoingVoiceFrameSchema,
  RecordingResultSchema,
  VoiceStateSchema,
} from './records.ts'

export const voice = {
  'voice.getState': anyTabRequest(nothing, VoiceStateSchema),
  'voice.setMuted': anyTabRequest(z.boolean(), nothing),
  'voice.setDeafened': anyTabRequest(z.boolean(), nothing),
  /** The answer is empty when a newer call overtook this one. */
  'voice.recoverCaptureAfterMedia': request(nothing, done.optional()),
  'voice.setPushToTalkHeld': anyTabRequest(z.boolean(), nothing),
  'voice.startRecording': request(nothing, done),
  /** Asks people where to keep the file, and writes it: an hour of sound would hold up any page. */
  'voice.stopRecording': request(nothing, RecordingResultSchema),
  'voice.sendFrame': send(OutgoingVoiceFrameSchema),

  /** Why nobody hears them, say. */
  'voice.warned': event(z.object({ text: z.string() })),
  /** The main window's page ends it as if people had. */
  'voice.recordingFull': event(nothing),
  'voice.stateChanged': event(VoiceStateSchema),
  'voice.framesReceived': event(z.array(IncomingVoiceFrameSchema)),
}
