import type { DialogProps } from '../store/subject.ts'

/** The tool that people have opened, and whom it is about. */
export type AdminToolRequest =
  | { mode: 'complaintForm'; targetDatabaseId: number; targetName: string }
  | { mode: 'complaints'; targetDatabaseId?: number }
  | { mode: 'offlineMessageForm'; targetUid: string; targetName: string }
  | { mode: 'inbox' }
  | { mode: 'tempPasswords' }
  | { mode: 'permissionOverview'; targetDatabaseId: number; targetChannelId: number; targetName?: string }
  | { mode: 'serverLog' }

/** What a tool is opened with. */
export type ToolProps<Mode extends AdminToolRequest['mode']> = DialogProps<
  Extract<AdminToolRequest, { mode: Mode }>
>
