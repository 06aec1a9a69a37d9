import { z } from 'zod'

/** What the pages know of an identity. The private key stays in the main process. */
export const IdentityInfoSchema = z.object({
  id: z.string(),
  name: z.string(),
  securityLevel: z.number(),
  uniqueId: z.string().optional(),
  isDefault: z.boolean().optional(),
  hasPrivateKey: z.boolean().optional(),
})
export type IdentityInfo = z.infer<typeof IdentityInfoSchema>

/** A name of blanks alone passes: the identity then keeps its old name. */
export const RenameIdentityRequestSchema = z.object({
  id: z.string(),
  name: z.string().min(1),
})
