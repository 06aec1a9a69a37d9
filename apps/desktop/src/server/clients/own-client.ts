/*
 * Changes the own client's name, away status and flags, and edits two properties of other clients.
 * Everything goes through one send helper, which needs a connected client. Names and descriptions
 * wait for the server and are then copied into the model. The away status works the other way
 * round: the model holds the user's choice first and the server is told afterwards, which lets
 * reapplyAwayStatus repeat it on a new connection.
 */
import { buildCommand } from '../../protocol/command-text.ts'
import type { SessionCore } from '../../session/core.ts'

export type OwnClientOperations = {
  setOwnNickname(nickname: string): Promise<void>
  /** Without a message, who is away keeps the last one. Without a connection, the next one learns it. */
  setAway(away: boolean, message?: string): Promise<void>
  /** Tells a new connection what the user chose before. */
  reapplyAwayStatus(): void
  isAway(): boolean
  getAwayMessage(): string
  setOwnChannelCommander(enabled: boolean): Promise<void>
  /** `enabled` false withdraws the request. */
  requestTalkPower(message?: string, enabled?: boolean): Promise<void>
  setClientTalker(clientId: number, enabled: boolean): Promise<void>
  editClientDescription(clientId: number, description: string): Promise<void>
}

export function createOwnClient({ model, service }: SessionCore): OwnClientOperations {
  // Being async, it turns the error thrown without a connection into a rejection, so callers have
  // one way of failing to handle.
  const send = async (command: string, values: Record<string, string>) =>
    service.requireConnectedClient().execCommand(buildCommand(command, values))

  return {
    async setOwnNickname(nickname) {
      await send('clientupdate', { client_nickname: nickname })
      // Only after the server has accepted the name. A refusal leaves the model, the kept connect
      // parameters and the log untouched.
      service.captureClientProperties({ clid: String(service.ownClientId()), client_nickname: nickname })
      const last = model.lastConnectParams
      // The request of the last connection gets the new name too, in a copy and not by changing
      // the old object.
      if (last) model.lastConnectParams = { ...last, request: { ...last.request, nickname } }
      service.pushEvent(`Nickname geändert zu „${nickname}“`, 'info')
    },

    async setAway(away, message = '') {
      // Must come before model.away is set, because it compares the old state with the new one. A
      // new message alone makes no sound.
      if (away !== model.away) service.emitSound(away ? 'away_activated' : 'away_deactivated')
      // Away with Lunch stored and no new message keeps Lunch, a new message replaces it, and
      // coming back clears it.
      model.awayMessage = away ? message || model.awayMessage : ''
      model.away = away
      // Offline the choice has been stored by now, and there is nobody to tell.
      if (!model.client || model.state !== 'connected') return
      const values = { client_away: flag(away), client_away_message: model.awayMessage }
      service.captureClientProperties({ clid: String(service.ownClientId()), ...values })
      // The user's choice holds, whatever the server makes of it.
      await send('clientupdate', values).catch(() => {})
    },
    reapplyAwayStatus() {
      // The stored message is kept because none is given, and no sound plays because the state is
      // the same. Nobody waits for it: a refusal is swallowed in setAway.
      if (model.away) void service.setAway(true)
    },
    isAway: () => model.away,
    getAwayMessage: () => model.awayMessage,

    setOwnChannelCommander: (enabled) => send('clientupdate', { client_is_channel_commander: flag(enabled) }),
    requestTalkPower(message = '', enabled = true) {
      // A blank message or a withdrawal leaves this undefined, and spreading undefined adds no
      // field to the command.
      const reason = enabled && message.trim() ? { client_talk_request_msg: message.trim() } : undefined
      return send('clientupdate', { client_talk_request: flag(enabled), ...reason })
    },
    setClientTalker: (clientId, enabled) =>
      send('clientedit', { clid: String(clientId), client_is_talker: flag(enabled) }),

    async editClientDescription(clientId, description) {
      const values = { clid: String(clientId), client_description: description }
      await send('clientedit', values)
      // Follows the awaited command, so a refused description never shows up in the model.
      service.captureClientProperties(values)
      service.pushEvent(`Beschreibung von Client ${clientId} aktualisiert`, 'info')
    },
  }
}

const flag = (isSet: boolean) => (isSet ? '1' : '0')
