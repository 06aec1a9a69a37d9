/*
 * Takes each command row that the protocol client logs and passes it on to the session parts that
 * keep the model or react to it. Every row first goes through the general captures, then through
 * the one reaction registered for its command, if there is one, and last through a check on how
 * much the model keeps. Within a reaction the order of calls matters, because some handlers need
 * the model as it was before the row and others as it is after it.
 */
import type { NotifyRow } from '../protocol/rows.ts'
import { parseBigIntId, parseInteger } from '../protocol/values.ts'
import type { SessionCore, SessionPart } from './core.ts'
import { stripChannelInfoTreePosition } from './model/channels.ts'
import { endWhenTooMuchIsKept } from './model/kept-limit.ts'
import { parseLicenseId } from './model/license.ts'
import { protocolLog } from './protocol-log.ts'

/** Leads every command of the server to those whom it concerns, row by row. */
export function createDispatch({ model, service }: SessionCore) {
  // Looking names up in a Map finds only the entries listed below. On a plain object, a command
  // named like an inherited member, such as "constructor", would find a function too.
  const reactions = new Map(Object.entries(reactionsOf({ model, service })))

  function receive(command: string, row: NotifyRow): void {
    if (command === 'notifycliententerview') {
      // Has to run before the captures, which would otherwise add the newcomer's row to what is
      // kept of somebody else with the same id.
      service.forgetPredecessor(parseInteger(row.clid, 0), row.client_unique_identifier)
    }
    service.captureClientVisualState(command, row)
    service.captureGroupName(command, row)
    service.pushNotifyCollectorRow(command, row)
    service.captureChannelInfoLikeCommand(command, row)
    if (command.startsWith('notifyclient')) service.captureClientProperties(row)
    reactions.get(command)?.(row)
    // Runs for commands without a reaction as well, since the captures above may have stored
    // something from them.
    endWhenTooMuchIsKept(model)
  }

  return {
    protocolLogger: (client) => ({
      ...protocolLog,
      debug(message, command, row) {
        // The client is asked for at each entry because it can be replaced while its logger lives
        // on; rows from a client that is no longer the current one end here. Other debug messages
        // are dropped.
        if (message !== 'received command' || client() !== model.client) return
        receive(command as string, row as NotifyRow)
      },
    }),
  } satisfies SessionPart
}

function reactionsOf({
  model,
  service,
}: Pick<SessionCore, 'model' | 'service'>): Record<string, (row: NotifyRow) => void> {
  const captureChannel = (row: NotifyRow) => service.captureChannelListEntry(row)
  const captureDescription = (row: NotifyRow) => captureChannel(stripChannelInfoTreePosition(row))

  return {
    initivexpand(row) {
      // lt counts only when the row has no license at all; a license that is present but unusable
      // does not fall back to it.
      model.earlyLicenseId = parseLicenseId(row.license ?? row.lt)
    },
    initserver: (row) => service.applyServerPropertyPatch(row, false),
    notifyserverupdated: (row) => service.applyServerPropertyPatch(row, true),
    notifyserveredited(row) {
      service.applyServerPropertyPatch(row, true)
      service.playServerEditedSound(row)
    },

    channellist: captureChannel,
    channellistfinished() {
      service.markChannelListFinished()
      service.noteChannelListFinished()
    },
    notifychannelshow: captureChannel,
    notifychannelhide: (row) => service.removeAnnouncedChannel(row),
    notifychannelcreated(row) {
      captureChannel(row)
      service.playChannelCreatedSound(row)
    },
    notifychanneledited(row) {
      captureChannel(row)
      service.playChannelEditedSound(row)
    },
    notifychanneldescriptionchanged: captureDescription,
    notifychanneldescription: captureDescription,
    notifychannelmoved(row) {
      service.captureChannelMoved(row)
      service.playChannelMovedSound(row)
    },
    notifychanneldeleted(row) {
      service.removeAnnouncedChannel(row)
      service.playChannelDeletedSound(row)
    },
    notifychannelsubscribed(row) {
      service.noteSubscription(row, true)
      service.handleChannelSubscribed(row)
    },
    notifychannelunsubscribed(row) {
      service.noteSubscription(row, false)
      service.handleChannelUnsubscribed([row])
    },

    notifycliententerview: (row) => receiveClientEnter({ model, service }, row),
    notifyclientleftview(row) {
      // The leave is handled while the client is still in the model, so its name and channel can
      // be looked up. Removing the entry first would take them away.
      service.handleClientLeaveView([row])
      service.removeClientEntry(row)
    },
    // The move event changes the model afterwards: the log tells where the client came from.
    notifyclientmoved: (row) => service.handleClientMovedNotify(row),
    notifyservergroupclientadded: (row) => service.playServerGroupSound(row, 'assigned'),
    notifyservergroupclientdeleted: (row) => service.playServerGroupSound(row, 'revoked'),
    notifyclientchannelgroupchanged: (row) => service.playChannelGroupChangedSound(row),

    notifypermissionlist: (row) => service.capturePermissionCatalogRow(row),
    notifyclientneededpermissions: (row) => service.captureNeededPermissions(row),

    notifyconnectioninforequest: () => void service.replyConnectionInfoRequest(),
    error(row) {
      service.nameMissingPermission(row)
      service.handleCommandError(row)
    },
  }
}

function receiveClientEnter(
  { model, service }: Pick<SessionCore, 'model' | 'service'>,
  row: NotifyRow,
): void {
  const channelID = parseBigIntId(row.ctid ?? row.cid)
  const known = model.clientMap.get(parseInteger(row.clid, 0))
  // Servers show people again who never left, for example after an own move.
  const isAlreadyThere = channelID !== 0n && known?.channelID === channelID
  service.noteClientEnterRow()
  service.captureClientEntry(row)
  // The same call in receive came before captureClientEntry, when a newcomer had no entry yet, so
  // it is repeated now.
  service.captureClientVisualState('notifycliententerview', row)
  service.handleClientEnterView(row, isAlreadyThere)
}
