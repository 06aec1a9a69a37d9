import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  ClientDbEntrySchema,
  ClientDbInfoRequestSchema,
  DeleteClientDbRequestSchema,
  FindClientDbRequestSchema,
  ListClientDbRequestSchema,
} from './records.ts'

export const clientDatabase = {
  'connection.listClientDb': tabRequest(
    mayBeLeftOut(ListClientDbRequestSchema),
    z.array(ClientDbEntrySchema),
  ),
  'connection.findClientDb': tabRequest(FindClientDbRequestSchema, z.array(ClientDbEntrySchema)),
  /** null for somebody whom the server does not remember, or does not tell us about. */
  'connection.getClientDbInfo': tabRequest(ClientDbInfoRequestSchema, ClientDbEntrySchema.nullable()),
  'connection.deleteClientDb': tabRequest(DeleteClientDbRequestSchema, nothing),
}
