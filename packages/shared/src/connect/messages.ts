import { z } from 'zod'
import { positiveNumber } from '../messages/fields.ts'
import { anyTabRequest, event, request, tabEvent, tabRequest } from '../messages/operation.ts'
import { mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  ConnectionListSchema,
  ConnectionStateSchema,
  ConnectRequestSchema,
  ConnectUrlInfoSchema,
  DisconnectNoticeSchema,
  DisconnectRequestSchema,
  HostMessageSchema,
  QuitMessageSchema,
  SetActiveConnectionSchema,
} from './records.ts'

export const connect = {
  'connection.connect': anyTabRequest(ConnectRequestSchema, ConnectionStateSchema),
  /** Without a record it closes the tab that the page shows. */
  'connection.disconnect': anyTabRequest(mayBeLeftOut(DisconnectRequestSchema), ConnectionStateSchema),
  'connection.disconnectAll': request(nothing, ConnectionStateSchema),
  'connection.chooseTab': request(SetActiveConnectionSchema, ConnectionListSchema),
  'connection.listTabs': request(nothing, ConnectionListSchema),
  'connection.getState': tabRequest(nothing, ConnectionStateSchema, { withoutTab: 'disconnected' }),
  'connection.getQuitMessage': request(nothing, QuitMessageSchema),
  'connection.setQuitMessage': request(mayBeLeftOut(QuitMessageSchema), QuitMessageSchema),
  'app.openConnectWindow': request(nothing, nothing),
  /** A connect URL that came before the main page listened. Taking it clears it. */
  'app.takePendingConnectUrl': request(nothing, ConnectUrlInfoSchema.nullable()),
  /** True once per start of the program, for the main window. */
  'app.claimStartupConnect': request(nothing, z.boolean()),

  'connection.stateChanged': tabEvent(ConnectionStateSchema, 'state'),
  'connection.tabsChanged': event(ConnectionListSchema),
  /** The server has everybody read this who comes. */
  'connection.hostMessageReceived': tabEvent(HostMessageSchema),
  /** The server ended the connection. */
  'connection.disconnected': tabEvent(DisconnectNoticeSchema),
  /** Somebody has left the server. */
  'connection.clientLeft': tabEvent(z.object({ clientId: positiveNumber, uniqueId: z.string() })),
  /** Somebody is back after a lost line, and goes on under another number. */
  'connection.clientReturned': tabEvent(
    z.object({ clientId: positiveNumber, uniqueId: z.string(), formerId: positiveNumber }),
  ),
  /** A lost connection comes back by itself. The next attempt begins so much later. */
  'connection.reconnectScheduled': tabEvent(z.object({ inMs: z.number() })),
  /** To the main window only. */
  'app.connectUrlReceived': event(ConnectUrlInfoSchema),
}
