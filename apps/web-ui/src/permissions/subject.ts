import { flag } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

const SETTINGS = {
  'brondal.settings.showAllPermissions': flag(false),
}

/** What people may do on a server, and their groups. */
export const permissions: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  windows: {
    'permission-editor': {
      belongsToTab: true,
      load: async () => (await import('./editor/PermissionEditorDialog.tsx')).PermissionEditorDialog,
    },
    'permission-group-create': {
      belongsToTab: true,
      load: async () =>
        (await import('./groups/PermissionGroupCreateDialog.tsx')).PermissionGroupCreateDialog,
    },
    'permission-group-rename': {
      belongsToTab: true,
      load: async () =>
        (await import('./groups/PermissionGroupRenameDialog.tsx')).PermissionGroupRenameDialog,
    },
    'server-group-assignment': {
      belongsToTab: true,
      load: async () =>
        (await import('./groups/ServerGroupAssignmentDialog.tsx')).ServerGroupAssignmentDialog,
    },
  },
}
