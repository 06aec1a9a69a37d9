import type { Subject } from '../store/subject.ts'

/** A channel of the tab that the invitation began in. Without one, people invite to what they have selected. */
export type InviteTarget = { connectionId?: string | null; channelId?: string }

export const invites: Subject<object, { inviteFriendOpen: InviteTarget }> = {
  dialogs: {
    inviteFriendOpen: {
      // The keys and passwords of one server are no business of the next.
      belongsTo: 'tab',
      load: async () => (await import('./InviteFriendDialog.tsx')).InviteFriendDialog,
    },
  },
}
