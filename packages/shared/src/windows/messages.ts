import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, nothing, orElse } from '../messages/payloads.ts'

export const windows = {
  'app.flashWindow': request(nothing, nothing),
  'app.setColorScheme': request(
    z.object({
      scheme: orElse(z.enum(['light', 'dark']), 'dark'),
      /** Of the theme that people have chosen. It stands in the windows before their pages do. */
      background: z
        .string()
        .regex(/^#[\da-f]{6}$/)
        .optional(),
    }),
    nothing,
  ),
  'app.setMainWindowLayout': request(
    z.object({
      mode: orElse(z.enum(['tree-only', 'normal']), 'normal'),
      treeColumnWidth: z.number().optional(),
    }),
    done,
  ),
  'app.resizeWindow': request(
    z.object({
      width: z.number().optional(),
      height: z.number().optional(),
    }),
    z.object({ ok: z.boolean() }),
  ),
  /** Whether the asking window holds what people have begun and not saved. */
  'app.noteUnsaved': request(z.boolean(), nothing),
  'app.hideMainWindow': request(nothing, nothing),
  'app.showMainWindow': request(nothing, nothing),
  /** Where people see it: a hidden one stays hidden. */
  'app.focusMainWindow': request(nothing, nothing),
  'app.quit': request(nothing, nothing),
}
