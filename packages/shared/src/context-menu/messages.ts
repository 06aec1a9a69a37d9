import { z } from 'zod'
import { anyTabRequest } from '../messages/operation.ts'
import { ShowContextMenuRequestSchema } from './records.ts'

export const contextMenu = {
  /** Replies the chosen entry's id, or null when people close the menu. */
  'contextMenu.show': anyTabRequest(ShowContextMenuRequestSchema, z.string().nullable()),
}
