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
