import { z } from 'zod'
import { event, request } from '../messages/operation.ts'
import { done, nothing, orElse } from '../messages/payloads.ts'
import {
  UpdateChannelSchema,
  UpdateDownloadResultSchema,
  UpdaterFinishSchema,
  UpdaterLogEntrySchema,
  UpdaterProgressSchema,
  UpdaterStatusSchema,
} from './records.ts'

export const updates = {
  'app.installFromPortable': request(nothing, nothing),
  'app.openUpdaterWindow': request(nothing, done),
  /** Opens the updater window, which then asks for the status itself. */
  'updater.check': request(nothing, done),
  /** Opens it if there is a newer version: once, when the start asks people nothing more. */
  'updater.offer': request(nothing, nothing),
  'updater.refresh': request(nothing, UpdaterStatusSchema),
  'updater.download': request(nothing, UpdateDownloadResultSchema),
  'updater.getChannel': request(
    nothing,
    z.object({ channel: UpdateChannelSchema, releaseChannelEnabled: z.boolean() }),
  ),
  'updater.setChannel': request(orElse(z.string(), 'beta'), UpdaterStatusSchema),

  'updater.statusChanged': event(UpdaterStatusSchema),
  'updater.progressed': event(UpdaterProgressSchema),
  'updater.logged': event(UpdaterLogEntrySchema),
  'updater.failed': event(UpdaterFinishSchema),
}
