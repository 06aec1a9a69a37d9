/*
 * Ties the request for the native modules' status to its answer.
 */
import { request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { NativeStatusSchema } from './records.ts'

export const nativeStatus = {
  'natives.getStatus': request(nothing, NativeStatusSchema),
}
