import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  CreateQueryRequestSchema,
  DeleteQueryRequestSchema,
  QueryLoginCredentialsSchema,
  QueryLoginEntrySchema,
} from './records.ts'

export const queryLogins = {
  'connection.listQueries': tabRequest(nothing, z.array(QueryLoginEntrySchema)),
  'connection.createQuery': tabRequest(CreateQueryRequestSchema, QueryLoginCredentialsSchema),
  'connection.deleteQuery': tabRequest(DeleteQueryRequestSchema, nothing),
}
