import type { Subject } from '../store/subject.ts'

export type KickRequest = { clientId: number; uniqueId?: string; nickname: string; reasonId: 4 | 5 }
export type BanRequest = { clientId?: number; uniqueId?: string; nickname: string }

export const moderation: Subject<object, { kickRequest: KickRequest; banRequest: BanRequest }> = {
  dialogs: {
    kickRequest: {
      belongsTo: 'connection',
      load: async () => (await import('./KickReasonDialog.tsx')).KickReasonDialog,
    },
    banRequest: {
      belongsTo: 'connection',
      load: async () => (await import('./BanClientDialog.tsx')).BanClientDialog,
    },
  },
}
