import { errorText } from '@brondal/shared/errors/error-text.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import type { GetClientState, ModerationActions, SetClientState } from './state.ts'

const MAX_REASON_LENGTH = 255

/** Carries out the kick or ban that a dialog has asked about. */
export function createModeration(
  set: SetClientState,
  get: GetClientState,
): Pick<ModerationActions, 'confirmKickRequest' | 'confirmBanRequest'> {
  /** The client ids of one server mean strangers on another. */
  const isForActiveTab = ({ connectionId }: { connectionId: string | null }) =>
    connectionId === get().activeConnectionId

  /** A failure stands in the event log, and in the dialog that stays open. */
  async function orReport(action: Promise<void>) {
    try {
      await action
    } catch (error) {
      get().pushLocalEvent(errorText(error), 'error')
      throw error
    }
  }

  return {
    async confirmKickRequest(reason) {
      const { kickRequest } = get()
      if (kickRequest && isForActiveTab(kickRequest)) {
        const { clientId, reasonId } = kickRequest
        await orReport(
          brondalInvoke('connection.kickClient', {
            clientId,
            reasonId,
            reason: reason.slice(0, MAX_REASON_LENGTH),
            connectionId: kickRequest.connectionId ?? undefined,
          }),
        )
      }
      set((state) => (state.kickRequest === kickRequest ? { kickRequest: null } : {}))
    },

    async confirmBanRequest(reason, durationSeconds) {
      const { banRequest } = get()
      if (banRequest && isForActiveTab(banRequest)) {
        const { clientId, uniqueId } = banRequest
        const ban = {
          reason: reason.slice(0, MAX_REASON_LENGTH),
          durationSeconds: Math.max(0, durationSeconds || 0),
          connectionId: banRequest.connectionId ?? undefined,
        }
        await orReport(
          clientId
            ? brondalInvoke('connection.banClient', { ...ban, clientId })
            : banUniqueId({ ...ban, uid: uniqueId?.trim() ?? '' }),
        )
      }
      set((state) => (state.banRequest === banRequest ? { banRequest: null } : {}))
    },
  }
}

async function banUniqueId(ban: { uid: string; reason: string; durationSeconds: number }) {
  if (!ban.uid) throw new Error('Ban fehlgeschlagen: Unique ID unbekannt.')
  await brondalInvoke('connection.addBan', ban)
}
