/*
 * Moves, kicks and bans clients on behalf of the session. Each action first asks for the connected
 * client, so without a connection it fails before anything is sent. Moving several people runs the
 * single move in a loop between the opening and closing of one sound window. Names and unique ids
 * come from the model's client map, and finished kicks and bans are reported as events. Refused
 * kicks are reworded for the user, while refused moves and bans reach the caller as they are.
 */
import type { KickClientRequest } from '@brondal/shared/records/client-actions.ts'
import { buildCommand } from '../../protocol/command-text.ts'
import { commandErrorId, ERROR_INSUFFICIENT_PERMISSIONS, errorMessage } from '../../protocol/errors.ts'
import { parseTreeBigInt, ViewReasonId } from '../../protocol/values.ts'
import type { SessionCore } from '../../session/core.ts'
import { sendClientMove } from './client-move.ts'

export type ModerationOperations = {
  /**
   * Rejects when the tree id doesn't start with ch- and when the server refuses the move.
   */
  moveClient(clientId: number, channelTreeId: string, password?: string): Promise<void>
  /** One after the other, up to the first that fails. People hear one sound for all of them. */
  moveClients(clientIds: number[], channelTreeId: string, password?: string): Promise<void>
  kickClient(clientId: number, reasonId: KickClientRequest['reasonId'], reason?: string): Promise<void>
  /** 0 seconds ban for good. */
  banClient(clientId: number, reason?: string, durationSeconds?: number): Promise<void>
}

/**
 * The server's error id for a client id that nobody has, which happens when somebody leaves just
 * before the kick.
 */
const NO_SUCH_CLIENT = 512
const LONGEST_KICK_REASON = 255

export function createModeration(core: SessionCore): ModerationOperations {
  const { model, service } = core

  return {
    async moveClient(clientId, channelTreeId, password) {
      service.requireConnectedClient()
      const channelId = parseTreeBigInt(channelTreeId, 'ch-')
      if (channelId === undefined) throw new Error('Ungültiger Channel')
      await sendClientMove(core, clientId, channelId, password)
      // Comes after the awaited move, so a password that the server refused is not remembered.
      // Moving others leaves the own password alone.
      if (clientId === service.ownClientId()) service.rememberOwnChannelPassword(channelId, password)
    },

    async moveClients(clientIds, channelTreeId, password) {
      // Repeats, zero, negative and fractional ids are dropped before counting, so 3, 3 and 0 are
      // a single move and not a bulk one.
      const moved = [...new Set(clientIds)].filter((id) => Number.isInteger(id) && id > 0)
      const isBulk = moved.length > 1
      if (isBulk) service.beginBulkClientMoveSound()
      try {
        for (const id of moved) await service.moveClient(id, channelTreeId, password)
      } finally {
        // Runs after a failed move too. Otherwise the window opened above would stay open for
        // later moves.
        if (isBulk) service.scheduleBulkMoveSoundFlush()
      }
    },

    async kickClient(clientId, reasonId, reason = '') {
      const client = service.requireConnectedClient()
      // Read before the kick, because the client may be gone from the map once the command has
      // been answered.
      const name = model.clientMap.get(clientId)?.nickname ?? `Client ${clientId}`
      const isFromChannel = reasonId === ViewReasonId.ChannelKick
      // Counted in characters of the string and before buildCommand escapes it, so the line itself
      // can be longer.
      const reasonmsg = reason.slice(0, LONGEST_KICK_REASON)
      const values = { clid: String(clientId), reasonid: String(reasonId), reasonmsg }
      try {
        await client.execCommand(buildCommand('clientkick', values))
      } catch (error) {
        throw kickError(error, name, isFromChannel)
      }
      service.pushEvent(`„${name}“ ${isFromChannel ? 'aus Channel' : 'vom Server'} gekickt`, 'info')
    },

    async banClient(clientId, reason = '', durationSeconds = 0) {
      const client = service.requireConnectedClient()
      const uid = model.clientMap.get(clientId)?.uid
      // The ban goes by unique id and not by client id, since a client id is only good for one
      // visit. Somebody whose unique id is unknown can't be banned this way.
      if (!uid) throw new Error('Client-UID unbekannt — Ban nicht möglich')
      const values = { uid, banreason: reason, time: String(durationSeconds) }
      await client.execCommand(buildCommand('banclient', values))
      service.pushEvent(`Client ${clientId} gebannt`, 'info')
    },
  }
}

function kickError(error: unknown, name: string, isFromChannel: boolean): unknown {
  const id = commandErrorId(error)
  // Without a server error id, as with a timeout, the error is returned as it is, so that callers
  // can still tell its kind.
  if (id === 0) return error
  if (id === ERROR_INSUFFICIENT_PERMISSIONS) {
    return new Error(
      `Keine Berechtigung, „${name}“ ${isFromChannel ? 'aus dem Channel' : 'vom Server'} zu kicken.`,
    )
  }
  if (id === NO_SUCH_CLIENT) return new Error(`Client „${name}“ ist nicht mehr verbunden.`)
  return new Error(`Kick fehlgeschlagen (${id}): ${errorMessage(error).trim()}`)
}
