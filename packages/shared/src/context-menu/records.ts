import { z } from 'zod'

const ContextMenuItemSchema = z.object({
  /** Comes back when people choose the entry. */
  id: z.string().optional(),
  /** Absent means an ordinary entry. */
  type: z.enum(['normal', 'separator', 'checkbox']).optional(),
  label: z.string().optional(),
  /** An image of our own icon sheet. */
  icon: z.string().optional(),
  /** An icon of the server that `serverUniqueId` names; 0 for none. */
  iconId: z.number().optional(),
  serverUniqueId: z.string().optional(),
  iconDataUrl: z.string().optional(),
  enabled: z.boolean().optional(),
  checked: z.boolean().optional(),
  get submenu() {
    return z.array(ContextMenuItemSchema).optional()
  },
})
export type ContextMenuItem = z.infer<typeof ContextMenuItemSchema>

export const ShowContextMenuRequestSchema = z.object({
  /** Where the menu opens in the sending window. */
  x: z.number(),
  y: z.number(),
  items: z.array(ContextMenuItemSchema),
})
export type ShowContextMenuRequest = z.infer<typeof ShowContextMenuRequestSchema>
