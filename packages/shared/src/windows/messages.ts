import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, nothing, orElse } from '../messages/payloads.ts'

export const windows = {
  'app.flashWindow': request(nothing, nothing),
  'app.setColorScheme': request(z.object({ scheme: orElse(z.enum(['light', 'dark']), 'dark') }), nothing),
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
  'app.hideMainWindow': request(nothing, nothing),
  'app.showMainWindow': request(nothing, nothing),
  'app.quit': request(nothing, nothing),
}
