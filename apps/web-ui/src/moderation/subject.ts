/*
 * Ties two dialogs to the store's person subject matter: each belongs to a person, is typed by its
 * request, and has its component imported only when `load` is called.
 */
import type { Subject } from '../store/subject.ts'
import type { BanRequest } from './BanClientDialog.tsx'
import type { KickRequest } from './KickReasonDialog.tsx'

export const moderation: Subject<object, { kickRequest: KickRequest; banRequest: BanRequest }> = {
  dialogs: {
    kickRequest: {
      belongsTo: 'person',
      load: async () => (await import('./KickReasonDialog.tsx')).KickReasonDialog,
    },
    banRequest: {
      belongsTo: 'person',
      load: async () => (await import('./BanClientDialog.tsx')).BanClientDialog,
    },
  },
}
