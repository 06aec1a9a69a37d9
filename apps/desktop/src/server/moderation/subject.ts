/*
 * Connects the moderation requests of the pages with the functions that carry them out. Each
 * handler picks the values from the request, adds the session and hands back the promise, so that
 * a refusal reaches whoever dispatches the request.
 */
import type { ServerSubject } from '../../session/subject.ts'
import { setClientChannelGroup } from './channel-group.ts'
import { editClientDescription, setClientTalker } from './client-edit.ts'
import { banClient, kickClient } from './kick-ban.ts'
import { moveClient, moveClients } from './move.ts'

/**
 * Checked with satisfies instead of a type annotation: the handler parameters get their types from
 * ServerSubject, while the object keeps its own exact type.
 */
export const moderation = {
  requests: {
    'connection.moveClient': ({ clientId, channelId, password }, { session }) =>
      moveClient(session, clientId, channelId, password),
    'connection.moveClients': ({ clientIds, channelId, password }, { session }) =>
      moveClients(session, clientIds, channelId, password),
    'connection.kickClient': ({ clientId, reasonId, reason }, { session }) =>
      kickClient(session, clientId, reasonId, reason),
    'connection.banClient': ({ clientId, reason, durationSeconds }, { session }) =>
      banClient(session, clientId, reason, durationSeconds),
    'connection.setClientChannelGroup': (request, { session }) => setClientChannelGroup(session, request),
    'connection.setClientTalker': ({ clientId, enabled }, { session }) =>
      setClientTalker(session, clientId, enabled),
    'connection.editClientDescription': ({ clientId, description }, { session }) =>
      editClientDescription(session, clientId, description),
  },
} satisfies ServerSubject
