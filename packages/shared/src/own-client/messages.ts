/*
 * Pairs the requests that change the user's own state with their payloads. Setting away goes
 * through anyTabRequest and the others through tabRequest; recording alone also names the answer
 * for when there is no tab.
 */
import { anyTabRequest, tabRequest } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import {
  RequestTalkPowerSchema,
  SetAwayRequestSchema,
  SetOwnNicknameRequestSchema,
  SetOwnRecordingRequestSchema,
  SetOwnTalkFlagSchema,
} from './records.ts'

export const ownClient = {
  'connection.setAway': anyTabRequest(SetAwayRequestSchema, nothing),
  'connection.setOwnRecording': tabRequest(SetOwnRecordingRequestSchema, done, { withoutTab: { ok: true } }),
  'connection.setOwnNickname': tabRequest(SetOwnNicknameRequestSchema, nothing),
  'connection.setOwnChannelCommander': tabRequest(SetOwnTalkFlagSchema, nothing),
  'connection.requestTalkPower': tabRequest(RequestTalkPowerSchema, nothing),
}
