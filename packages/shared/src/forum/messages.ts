import { event, request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  ForumBadgeEquipSchema,
  ForumBadgeRedeemSchema,
  ForumBadgesStateSchema,
  ForumIdentitySchema,
  ForumLoginSchema,
} from './records.ts'

/** Logged out, the account and its badges are null. */
export const forum = {
  'forum.login': request(ForumLoginSchema, ForumIdentitySchema),
  'forum.logout': request(nothing, nothing),
  'forum.getAccount': request(nothing, ForumIdentitySchema.nullable()),
  'forum.getBadges': request(nothing, ForumBadgesStateSchema.nullable()),
  'forum.syncBadges': request(nothing, ForumBadgesStateSchema),
  'forum.redeemBadge': request(ForumBadgeRedeemSchema, ForumBadgesStateSchema),
  'forum.equipBadges': request(ForumBadgeEquipSchema, ForumBadgesStateSchema),

  'forum.accountChanged': event(ForumIdentitySchema.nullable()),
}
