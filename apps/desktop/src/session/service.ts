import { createAccessors } from './accessors.ts'
import { createClientEventHandlers } from './client-events.ts'
import { createGroups } from './clients/groups.ts'
import { createClientProperties } from './clients/properties.ts'
import { createClientTypes } from './clients/types.ts'
import { createConnect } from './connect.ts'
import { createConnectionLoss } from './connection-loss.ts'
import type { Resettable, SessionCore, SessionPart } from './core.ts'
import { createDispatch } from './dispatch.ts'
import { createCommandErrors } from './event-log/command-errors.ts'
import { createEventLog } from './event-log/log.ts'
import { createMovementLog } from './event-log/movements.ts'
import { createPermissionNotice } from './event-log/permission-notice.ts'
import { createFollowers, type SessionFollower } from './followers.ts'
import { createGuards } from './guards.ts'
import { createHandlers } from './handlers.ts'
import { createHealthProbe } from './health-probe.ts'
import { createKeepalive } from './keepalive.ts'
import { createReceiveStallChecks } from './lamps/receive-stall.ts'
import { createTalkingLamps } from './lamps/talking.ts'
import { createWhisperingLamps } from './lamps/whispering.ts'
import { createChannelModel } from './model/channels.ts'
import { createClientModel } from './model/clients.ts'
import { createRefresh } from './model/refresh.ts'
import { createReset } from './model/reset.ts'
import { createServerProperties } from './model/server-properties.ts'
import { createSubscriptions } from './model/subscriptions.ts'
import { createSessionModel } from './model.ts'
import { createNotifyCollector } from './notify-collector.ts'
import type { TeamSpeakConnectionService } from './operations.ts'
import { createOwnAudio } from './own-audio.ts'
import { createOwnLeave } from './own-leave.ts'
import { createOwnPermissions } from './own-permissions.ts'
import { createPostConnect } from './post-connect.ts'
import { createReconnect } from './reconnect.ts'
import { createBulkMoveSounds } from './sounds/bulk-move.ts'
import { createSoundCues } from './sounds/cues.ts'
import { createTreeRebuild } from './tree/rebuild.ts'

type SessionNeeds = Pick<SessionCore, 'connectionId' | 'broadcast'> & {
  followers?: readonly SessionFollower[]
}

/** The session of one server tab, made of all its parts. */
export function createSession({ connectionId, broadcast, followers = [] }: SessionNeeds): SessionCore {
  const service = {} as TeamSpeakConnectionService
  const session: SessionCore = {
    connectionId,
    model: createSessionModel(),
    broadcast,
    service,
    followers: createFollowers(() => session, followers),
  }
  const forgetful: Resettable[] = []

  function join<Part extends SessionPart>(create: (session: SessionCore) => Part) {
    const { reset, ...operations } = create(session)
    if (reset) forgetful.push({ reset })
    return operations
  }

  const operations: TeamSpeakConnectionService = {
    // When a connection ends, these forget it, one after the other.
    ...join(createReceiveStallChecks),
    ...join(createRefresh),
    ...join(createPostConnect),
    ...join(createKeepalive),
    ...join(createTalkingLamps),
    ...join(createWhisperingLamps),
    ...join(createOwnAudio),
    ...join(createHealthProbe),
    ...join(createTreeRebuild),
    ...join(createSoundCues),
    ...join(createBulkMoveSounds),
    ...join(createServerProperties),
    ...join(createSubscriptions),
    ...createReset(session, forgetful),

    ...join(createConnect),
    ...join(createConnectionLoss),
    ...join(createOwnLeave),
    ...join(createReconnect),
    ...join(createAccessors),
    ...join(createGuards),
    ...join(createHandlers),

    ...join(createDispatch),
    ...join(createClientEventHandlers),
    ...join(createNotifyCollector),
    ...join(createChannelModel),
    ...join(createClientModel),
    ...join(createClientProperties),
    ...join(createClientTypes),
    ...join(createGroups),
    ...join(createOwnPermissions),

    ...join(createEventLog),
    ...join(createMovementLog),
    ...join(createCommandErrors),
    ...join(createPermissionNotice),
  }
  Object.assign(service, operations)
  return session
}
