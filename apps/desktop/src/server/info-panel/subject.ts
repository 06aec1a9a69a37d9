import type { ServerSubject } from '../../session/subject.ts'
import { getDetailedUserInfo } from './client-details.ts'
import {
  broadcastSideInfoAfterChannelChange,
  broadcastUserInfoIfSelected,
  getChannelInfo,
  getUserInfo,
  refreshChannelInfo,
} from './side-panel.ts'

/** What the pages show of the node that is selected in the tree. */
export const infoPanel = {
  channelChanged: broadcastSideInfoAfterChannelChange,
  clientChanged: broadcastUserInfoIfSelected,
  requests: {
    'connection.refreshServerInfo': (_, { session }) => session.service.refreshServerInfo(),
    'connection.getChannelInfo': (channelId, { session }) => getChannelInfo(session, channelId),
    'connection.refreshChannelInfo': (channelId, { session }) => refreshChannelInfo(session, channelId),
    'connection.getUserInfo': (clientId, { session }) => getUserInfo(session, clientId),
    'connection.refreshUserInfo': (clientId, { session }) => getDetailedUserInfo(session, clientId),
  },
} satisfies ServerSubject
