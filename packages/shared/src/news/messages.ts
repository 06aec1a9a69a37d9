/*
 * Pairs two news requests and a change event with their payloads. Each of them carries a full list
 * of items, not a single change.
 */
import { z } from 'zod'
import { event, request } from '../messages/operation.ts'
import { nothing, orElse } from '../messages/payloads.ts'
import { StatusNewsItemSchema } from './records.ts'

export const news = {
  'app.getStatusNews': request(nothing, z.array(StatusNewsItemSchema)),
  'app.refreshStatusNews': request(
    z.object({ lang: orElse(z.enum(['de', 'en']), 'de') }),
    z.array(StatusNewsItemSchema),
  ),

  'app.statusNewsChanged': event(z.array(StatusNewsItemSchema)),
}
