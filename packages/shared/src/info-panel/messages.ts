import { nodeId } from '../channel-tree/records.ts'
import { tabEvent, tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { ChannelInfoSchema, ServerInfoSchema, UserInfoSchema } from './records.ts'

/** A reply that may be null is so without a tab, or when the node has gone. */
export const infoPanel = {
  /** From what the session holds; the refresh asks the server. */
  'connection.getServerInfo': tabRequest(nothing, ServerInfoSchema.nullable(), { withoutTab: null }),
  'connection.refreshServerInfo': tabRequest(nothing, ServerInfoSchema.nullable(), { withoutTab: null }),
  'connection.getChannelInfo': tabRequest(nodeId, ChannelInfoSchema.nullable(), { withoutTab: null }),
  'connection.refreshChannelInfo': tabRequest(nodeId, ChannelInfoSchema.nullable(), { withoutTab: null }),
  'connection.getUserInfo': tabRequest(nodeId, UserInfoSchema.nullable(), { withoutTab: null }),
  'connection.refreshUserInfo': tabRequest(nodeId, UserInfoSchema.nullable(), { withoutTab: null }),

  'connection.serverInfoChanged': tabEvent(ServerInfoSchema.nullable(), 'serverInfo'),
  /** Of the node that is selected in the tree. */
  'connection.channelInfoChanged': tabEvent(ChannelInfoSchema, 'channelInfo'),
  'connection.userInfoChanged': tabEvent(UserInfoSchema, 'userInfo'),
}
