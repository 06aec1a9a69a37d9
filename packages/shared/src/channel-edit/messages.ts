import { tabRequest } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import {
  ChannelEditDetailsSchema,
  ChannelTypeSchema,
  CreateChannelRequestSchema,
  DeleteChannelRequestSchema,
  EditChannelRequestSchema,
  GetChannelEditDetailsRequestSchema,
  IncompleteChannelSchema,
  OpenChannelEditWindowSchema,
} from './records.ts'

export const channelEdit = {
  'connection.createChannel': tabRequest(CreateChannelRequestSchema, IncompleteChannelSchema.nullable()),
  /** What people may make last longest. */
  'connection.getNewChannelType': tabRequest(nothing, ChannelTypeSchema),
  'connection.editChannel': tabRequest(EditChannelRequestSchema, nothing),
  'connection.getChannelEditDetails': tabRequest(
    GetChannelEditDetailsRequestSchema,
    ChannelEditDetailsSchema,
  ),
  'connection.deleteChannel': tabRequest(DeleteChannelRequestSchema, nothing),
  'app.openChannelEditWindow': tabRequest(OpenChannelEditWindowSchema, done),
}
