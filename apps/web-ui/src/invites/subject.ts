import type { Subject } from '../store/subject.ts'
import type { InviteTarget } from './InviteFriendDialog.tsx'

export const invites: Subject<object, { inviteFriendOpen: InviteTarget }> = {
  dialogs: {
    inviteFriendOpen: {
      // The keys and passwords of one server are no business of the next.
      belongsTo: 'tab',
      load: async () => (await import('./InviteFriendDialog.tsx')).InviteFriendDialog,
    },
  },
}
