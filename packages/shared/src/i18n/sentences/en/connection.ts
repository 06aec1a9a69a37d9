import type { connection as german } from '../de/connection.ts'

export const connection: Record<keyof typeof german, string> = {
  'connection.ambiguous': 'Several connections are called “{target}” — name the connectionId',
  'connection.audioStateFailed': 'The server was not told about your microphone and speakers: {reason}',
  'connection.disconnectFailed': 'Disconnecting failed: {reason}',
  'connection.failed': 'Connection failed: {reason}',
  'connection.levelRaised': 'Identity raised to level {securityLevel} — connecting again',
  'connection.lostInSleep': 'The connection did not survive the sleep — reconnecting…',
  'connection.nativesMissing':
    'The native RizAreze stack is missing or unusable (vavevoved_connection.node). Build the natives again (scripts/{script}) or set BRD_NATIVE_DIR.',
  'connection.notConnected': 'Not connected to a server',
  'connection.notFound': 'Connection not found: {target}',
  'connection.privilegeKeyFailed': 'Privilege key failed: {reason}',
  'connection.raisingLevel':
    'The server demands identity security level {wantedLevel} (currently {securityLevel}) — improving the identity…',
  'connection.recordingStateFailed': 'The server was not told about your recording: {reason}',
  'connection.refreshFailed': 'Refreshing the channel tree failed: {reason}',
  'connection.resolvingHost': 'Trying to resolve hostname {host}',
  'connection.subscribedAll': 'Subscribed to all channels',
  'connection.subscriptionFailed': 'Not all channels could be subscribed to: {reason}',
  'connection.tabGone': 'Connection not found',
  'connection.tabOfWindowGone': 'The connection of this window is no longer available',
  'connection.unnamedTab': 'Connection',
  'connection.unsubscribedAll': 'Unsubscribed from all channels',
  'ownLeave.banned': 'You were banned from the server',
  'ownLeave.bannedBy': '"{name}" banned you from the server',
  'ownLeave.kicked': 'You were kicked from the server',
  'ownLeave.kickedBy': '"{name}" kicked you from the server',
  'ownLeave.kickedFromChannel': 'You were kicked from the channel',
  'ownLeave.kickedFromChannelBy': '"{name}" kicked you from the channel',
  'ownLeave.serverClosed': 'Server has been closed{reason}.',
  'ownLeave.timeout': 'Connection lost ({reason}).',
}
