import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  AvatarInfoSchema,
  AvatarResolutionSchema,
  ResolveAvatarRequestSchema,
  UploadAvatarRequestSchema,
} from './records.ts'

export const avatars = {
  'connection.resolveAvatar': tabRequest(ResolveAvatarRequestSchema, AvatarResolutionSchema),
  'connection.uploadAvatar': tabRequest(UploadAvatarRequestSchema, AvatarInfoSchema),
  'connection.deleteAvatar': tabRequest(nothing, nothing),
}
