import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import { IdentityInfoSchema, RenameIdentityRequestSchema } from './records.ts'

const id = z.string()
const path = z.string()
const list = z.array(IdentityInfoSchema)

export const identity = {
  'app.openProfilesWindow': request(nothing, done),
  'app.openProfileCreateWindow': request(nothing, done),
  'identities.list': request(nothing, list),
  'identities.getActive': request(nothing, IdentityInfoSchema),
  'identities.setActive': request(id, IdentityInfoSchema),
  'identities.create': request(z.string(), IdentityInfoSchema),
  'identities.importFile': request(path, IdentityInfoSchema),
  'identities.exportFile': request(z.object({ id, path }), done),
  'identities.delete': request(id, list),
  'identities.rename': request(RenameIdentityRequestSchema, IdentityInfoSchema),
}
