import { nodeId } from '../channel-tree/records.ts'
import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  ChannelSubscribeRequestSchema,
  JoinChannelRequestSchema,
  MoveChannelsRequestSchema,
  SubscribeAllChannelsRequestSchema,
} from './records.ts'

export const channels = {
  /** Replies the channel's id as sent. */
  'connection.joinChannel': tabRequest(JoinChannelRequestSchema, nodeId),
  'connection.moveChannels': tabRequest(MoveChannelsRequestSchema, nothing),
  'connection.subscribeChannel': tabRequest(ChannelSubscribeRequestSchema, nothing),
  'connection.subscribeAllChannels': tabRequest(SubscribeAllChannelsRequestSchema, nothing),
}
