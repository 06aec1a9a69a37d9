/*
 * Lists the requests that read and change server nicknames. Each change answers with the same list
 * schema as 'serverNicknames.list', so a caller needs no second request to show the result.
 */
import { request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  ServerNicknameCreateSchema,
  ServerNicknameDeleteSchema,
  ServerNicknameListSchema,
  ServerNicknameUpdateSchema,
} from './records.ts'

export const serverNicknames = {
  'serverNicknames.list': request(nothing, ServerNicknameListSchema),
  'serverNicknames.create': request(ServerNicknameCreateSchema, ServerNicknameListSchema),
  'serverNicknames.update': request(ServerNicknameUpdateSchema, ServerNicknameListSchema),
  'serverNicknames.delete': request(ServerNicknameDeleteSchema, ServerNicknameListSchema),
}
