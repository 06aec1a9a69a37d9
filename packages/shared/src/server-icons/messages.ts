/*
 * Lists the requests and events for server icons. A pick goes out as a request and comes back as
 * an event of the same schema, so the opener's `source` survives the trip.
 */
import { event, request, tabRequest } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  DeleteServerIconRequestSchema,
  IconPickedSchema,
  OpenIconViewerWindowSchema,
  ResolveServerIconRequestSchema,
  ServerIconChangedSchema,
  ServerIconListSchema,
  ServerIconResolutionSchema,
  UploadServerIconRequestSchema,
  UploadServerIconResultSchema,
} from './records.ts'

/**
 * Resolving reads the id as unsigned 32 bits, so -1 becomes 4294967295; the other requests here
 * don't convert theirs.
 */
export const serverIcons = {
  'serverIcons.resolve': tabRequest(ResolveServerIconRequestSchema, ServerIconResolutionSchema),
  'serverIcons.list': tabRequest(nothing, ServerIconListSchema),
  'serverIcons.delete': tabRequest(DeleteServerIconRequestSchema, nothing),
  'serverIcons.upload': tabRequest(UploadServerIconRequestSchema, UploadServerIconResultSchema),
  'serverIcons.pick': request(IconPickedSchema, done),
  'app.openIconViewerWindow': tabRequest(mayBeLeftOut(OpenIconViewerWindowSchema), done),

  'serverIcons.picked': event(IconPickedSchema),
  'serverIcons.changed': event(ServerIconChangedSchema),
}
