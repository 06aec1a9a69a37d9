import { z } from 'zod'
import { event, request, tabEvent, tabRequest } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import { nodeId, TreeNodeSchema } from './records.ts'

const treePopout = z.object({ open: z.boolean() })

export const channelTree = {
  'connection.getTree': tabRequest(nothing, z.array(TreeNodeSchema), { withoutTab: [] }),
  'connection.selectNode': tabRequest(nodeId, nodeId),
  'app.openChannelTreeWindow': request(nothing, done),
  'app.closeChannelTreeWindow': request(nothing, done),
  'app.getChannelTreePopout': request(nothing, treePopout),

  'connection.treeChanged': tabEvent(z.array(TreeNodeSchema), 'tree'),
  /** To the main window only. */
  'app.channelTreePopoutChanged': event(treePopout),
}
