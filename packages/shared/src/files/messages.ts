import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, mayBeLeftOut } from '../messages/payloads.ts'

const fileFilters = z.array(z.object({ name: z.string(), extensions: z.array(z.string()) }))
const invalidWrite = 'Ungültige Schreibanfrage'

export const files = {
  /** A list of paths when several may be chosen, null when cancelled. */
  'app.showOpenDialog': request(
    mayBeLeftOut(
      z.object({
        title: z.string().optional(),
        directory: z.boolean().optional(),
        multiSelections: z.boolean().optional(),
        filters: fileFilters.optional(),
      }),
    ),
    z.union([z.string(), z.array(z.string())]).nullable(),
  ),
  'app.showSaveDialog': request(
    mayBeLeftOut(
      z.object({
        title: z.string().optional(),
        defaultPath: z.string().optional(),
        filters: fileFilters.optional(),
      }),
    ),
    z.string().nullable(),
  ),
  'app.getFolder': request(z.string(), z.string()),
  'app.writeFile': request(
    z.object({
      path: z.string(invalidWrite).min(1, invalidWrite),
      data: z.instanceof(Uint8Array, { error: invalidWrite }),
    }),
    done,
  ),
}
