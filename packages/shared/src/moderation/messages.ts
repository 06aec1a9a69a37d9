/*
 * Pairs the moderation actions on clients with their request and reply schemas, all tied to a tab;
 * the checks on the fields themselves are in the imported records.
 */
import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  BanClientRequestSchema,
  EditClientDescriptionRequestSchema,
  KickClientRequestSchema,
  MoveClientRequestSchema,
  MoveClientsRequestSchema,
  SetClientChannelGroupRequestSchema,
  SetClientTalkerSchema,
} from './records.ts'

/**
 * Keys are full dotted names in one flat object. A ban request without `durationSeconds` parses to
 * 0, which is a ban for good.
 */
export const moderation = {
  'connection.kickClient': tabRequest(KickClientRequestSchema, nothing),
  'connection.banClient': tabRequest(BanClientRequestSchema, nothing),
  'connection.moveClient': tabRequest(MoveClientRequestSchema, nothing),
  /** Answers how many were moved. */
  'connection.moveClients': tabRequest(MoveClientsRequestSchema, z.number()),
  'connection.editClientDescription': tabRequest(EditClientDescriptionRequestSchema, nothing),
  'connection.setClientTalker': tabRequest(SetClientTalkerSchema, nothing),
  'connection.setClientChannelGroup': tabRequest(SetClientChannelGroupRequestSchema, nothing),
}
