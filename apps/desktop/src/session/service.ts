import { createChannelJoin } from '../server/channels/join.ts'
import { createChannelMove } from '../server/channels/move.ts'
import { createChat } from '../server/chat/messages.ts'
import { createModeration } from '../server/clients/move-kick-ban.ts'
import { createOwnClient } from '../server/clients/own-client.ts'
import { createClientDetails } from '../server/info/client-details.ts'
import { createServerEdit } from '../server/info/server-edit.ts'
import { createSidePanel } from '../server/info/side-panel.ts'
import { createAccessors } from './accessors.ts'
import { createClientEventHandlers } from './client-events.ts'
import { createGroups } from './clients/groups.ts'
import { createClientProperties } from './clients/properties.ts'
import { createClientTypes } from './clients/types.ts'
import { createConnect } from './connect.ts'
import { createConnectionLoss } from './connection-loss.ts'
import type { Resettable, SessionBroadcast, SessionCore } from './core.ts'
import { createDispatch } from './dispatch.ts'
import { createCommandErrors } from './event-log/command-errors.ts'
import { createEventLog } from './event-log/log.ts'
import { createMovementLog } from './event-log/movements.ts'
import { createPermissionNotice } from './event-log/permission-notice.ts'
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
import { createSessionModel } from './model.ts'
import { createNotifyCollector } from './notify-collector.ts'
import type { TeamSpeakConnectionService } from './operations.ts'
import { createOwnAudio } from './own-audio.ts'
import { createOwnLeave } from './own-leave.ts'
import { createPostConnect } from './post-connect.ts'
import { createReconnect } from './reconnect.ts'
import { createBulkMoveSounds } from './sounds/bulk-move.ts'
import { createSoundCues } from './sounds/cues.ts'
import { createTextMessages } from './text-messages.ts'
import { createTreeRebuild } from './tree/rebuild.ts'

/** The session of one server tab, made of all its subjects. */
export function createTeamSpeakConnectionService(broadcast: SessionBroadcast): TeamSpeakConnectionService {
  const service = {} as TeamSpeakConnectionService
  const core: SessionCore = { model: createSessionModel(), broadcast, service }
  const forgetful: Resettable[] = []

  function join<Operations>(create: (core: SessionCore) => Operations & Resettable): Operations {
    const { reset, ...operations } = create(core)
    if (reset) forgetful.push({ reset })
    return operations as Operations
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
    ...createReset(core, forgetful),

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

    ...join(createEventLog),
    ...join(createMovementLog),
    ...join(createCommandErrors),
    ...join(createPermissionNotice),
    ...join(createTextMessages),

    ...join(createChannelJoin),
    ...join(createChannelMove),
    ...join(createSidePanel),
    ...join(createClientDetails),
    ...join(createServerEdit),
    ...join(createChat),
    ...join(createOwnClient),
    ...join(createModeration),
  }
  return Object.assign(service, operations)
}
