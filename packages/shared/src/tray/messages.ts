import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { done, mayBeLeftOut } from '../messages/payloads.ts'

export const tray = {
  /** Any text may come: one that is no colour gives the usual one. */
  'app.setTalkGlowColor': request(
    mayBeLeftOut(z.object({ color: z.string().optional() })),
    done.extend({ color: z.string() }),
  ),
}
