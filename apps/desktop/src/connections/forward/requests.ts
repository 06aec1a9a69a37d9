import type { ChatService } from '../../chat/history.ts'
import type { ConnectionService } from '../operations.ts'
import { channelAndClientRequests } from './channels-and-clients.ts'
import { chatRequests } from './chat.ts'
import { tabRequests } from './tabs.ts'
import { treeAndInfoRequests } from './tree-and-info.ts'

/** All that pages can ask about server tabs. Each request acts on the tab of its window. */
export function serverTabRequests(connections: ConnectionService, chat: ChatService) {
  return {
    ...tabRequests(connections),
    ...treeAndInfoRequests(connections),
    ...channelAndClientRequests(connections),
    ...chatRequests(chat),
  }
}
