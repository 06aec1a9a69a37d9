import type { AdminToolRequest, ClientState } from './state.ts'

/** Whom or what open dialogs act on. After the next connect the same ids mean strangers. */
export const NO_TARGETS = {
  channelPasswordRequest: null,
  channelPasswordError: null,
  pokeSendTarget: null,
  volumeDialogTarget: null,
  clientConnectionInfoTarget: null,
  kickRequest: null,
  banRequest: null,
} satisfies Partial<ClientState>

/** What has to end when another tab becomes active. */
export function withoutStaleTargets(state: ClientState): Partial<ClientState> {
  const { activeConnectionId, kickRequest, banRequest, adminTool, inviteFriendChannelId } = state
  return {
    ...NO_TARGETS,
    kickRequest: kickRequest?.connectionId === activeConnectionId ? kickRequest : null,
    banRequest: banRequest?.connectionId === activeConnectionId ? banRequest : null,
    adminTool: adminTool && hasTarget(adminTool) ? null : adminTool,
    ...(inviteFriendChannelId && { inviteFriendOpen: false, inviteFriendChannelId: null }),
  }
}

const hasTarget = ({ mode, ...targets }: AdminToolRequest) =>
  Object.values(targets).some((target) => target !== undefined)
