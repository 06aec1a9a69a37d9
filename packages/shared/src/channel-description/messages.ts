import { event, request, tabRequest } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  ChannelDescriptionAppliedSchema,
  ChannelDescriptionPreviewEventSchema,
  ChannelDescriptionWindowStateSchema,
  OpenChannelDescriptionWindowSchema,
} from './records.ts'

export const channelDescription = {
  'app.openChannelDescriptionWindow': tabRequest(mayBeLeftOut(OpenChannelDescriptionWindowSchema), done),
  'app.getChannelDescriptionState': tabRequest(nothing, ChannelDescriptionWindowStateSchema.nullable()),
  'app.applyChannelDescription': tabRequest(ChannelDescriptionAppliedSchema, done),
  'app.previewChannelDescription': tabRequest(ChannelDescriptionPreviewEventSchema, done),
  'app.clearChannelDescriptionPreview': request(nothing, done),

  'app.channelDescriptionApplied': event(ChannelDescriptionAppliedSchema),
  /** Nobody waits any more for the text that is being written. */
  'app.channelDescriptionUnclaimed': event(nothing),
  'app.channelDescriptionPreviewed': event(ChannelDescriptionPreviewEventSchema),
  'app.channelDescriptionPreviewCleared': event(nothing),
}
