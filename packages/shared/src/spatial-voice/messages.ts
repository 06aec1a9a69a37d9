/*
 * Lets callers read and change the spatial voice state. Both requests and the event carry the
 * whole state, never a difference.
 */
import { event, request } from '../messages/operation.ts'
import { mayBeLeftOut, nothing } from '../messages/payloads.ts'
import { SpatialStateSchema, SpatialStateUpdateSchema } from './records.ts'

export const spatialVoice = {
  'voice.getSpatialState': request(nothing, SpatialStateSchema),
  'voice.updateSpatialState': request(mayBeLeftOut(SpatialStateUpdateSchema), SpatialStateSchema),

  'voice.spatialStateChanged': event(SpatialStateSchema),
}
