import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'

export const links = {
  /** Opens only safe links. Any other is logged, and the request succeeds. */
  'app.openExternal': request(z.string(), nothing),
  'app.openUrlPreview': request(z.string(), done),
  /** Empty where there is none. */
  'app.getCommunityUrl': request(nothing, z.string()),
  /** Where people open an account and read on. */
  'app.openCommunityPage': request(nothing, nothing),
}
