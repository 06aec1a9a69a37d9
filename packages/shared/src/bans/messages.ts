import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  AddBanRequestSchema,
  BanEntrySchema,
  BanTriggerEntrySchema,
  DeleteBanRequestSchema,
  EditBanRequestSchema,
  ListBanTriggersRequestSchema,
} from './records.ts'

export const bans = {
  'connection.listBans': tabRequest(nothing, z.array(BanEntrySchema)),
  'connection.listBanTriggers': tabRequest(ListBanTriggersRequestSchema, z.array(BanTriggerEntrySchema)),
  'connection.deleteBan': tabRequest(DeleteBanRequestSchema, nothing),
  'connection.addBan': tabRequest(AddBanRequestSchema, nothing),
  'connection.editBan': tabRequest(EditBanRequestSchema, nothing),
}
