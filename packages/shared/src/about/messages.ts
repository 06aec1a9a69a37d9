import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { AboutInfoSchema } from './records.ts'

export const about = {
  'app.getVersion': request(nothing, z.string()),
  'app.getAboutInfo': request(nothing, AboutInfoSchema),
  'app.getChangelog': request(nothing, z.string()),
}
