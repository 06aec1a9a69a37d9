import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'

export const logging = {
  'app.openLogsFolder': request(nothing, done),
  /** What a page could not draw. Its own console is gone with it. */
  'app.logPageFault': request(z.string(), done),
}
