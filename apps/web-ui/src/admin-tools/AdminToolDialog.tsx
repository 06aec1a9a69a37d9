import type { ComponentType } from 'react'
import { ComplaintForm } from '../complaints/ComplaintForm.tsx'
import { ComplaintList } from '../complaints/ComplaintList.tsx'
import { Inbox } from '../offline-messages/Inbox.tsx'
import { OfflineMessageForm } from '../offline-messages/OfflineMessageForm.tsx'
import { PermissionOverview } from '../permissions/overview/PermissionOverview.tsx'
import { ServerLog } from '../server-log/ServerLog.tsx'
import type { DialogProps } from '../store/subject.ts'
import { TemporaryPasswords } from '../temporary-passwords/TemporaryPasswords.tsx'
import type { AdminToolRequest, ToolProps } from '../tool-frame/request.ts'

const TOOLS: { [Mode in AdminToolRequest['mode']]: ComponentType<ToolProps<Mode>> } = {
  complaintForm: ComplaintForm,
  complaints: ComplaintList,
  offlineMessageForm: OfflineMessageForm,
  inbox: Inbox,
  tempPasswords: TemporaryPasswords,
  permissionOverview: PermissionOverview,
  serverLog: ServerLog,
}

export function AdminToolDialog({ target, onClose }: DialogProps<AdminToolRequest>) {
  const Tool = TOOLS[target.mode] as ComponentType<DialogProps<AdminToolRequest>>
  return <Tool target={target} onClose={onClose} />
}
