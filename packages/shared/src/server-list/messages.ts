/*
 * Lists two requests without input: one opens the server list window, one fetches the servers.
 */
import { request } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import { WeblistServersResponseSchema } from './records.ts'

export const serverList = {
  'app.openServerListWindow': request(nothing, done),
  'serverList.list': request(nothing, WeblistServersResponseSchema),
}
