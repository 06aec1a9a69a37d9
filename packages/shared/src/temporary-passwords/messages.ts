/*
 * Lists, creates and deletes a server's temporary passwords for one tab. The password itself names
 * the entry to delete, and neither change answers with the new list.
 */
import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  CreateTemporaryServerPasswordSchema,
  DeleteTemporaryServerPasswordSchema,
  TemporaryServerPasswordEntrySchema,
} from './records.ts'

export const temporaryPasswords = {
  'connection.listTemporaryServerPasswords': tabRequest(nothing, z.array(TemporaryServerPasswordEntrySchema)),
  'connection.createTemporaryServerPassword': tabRequest(CreateTemporaryServerPasswordSchema, nothing),
  'connection.deleteTemporaryServerPassword': tabRequest(DeleteTemporaryServerPasswordSchema, nothing),
}
