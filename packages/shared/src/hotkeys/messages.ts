import { z } from 'zod'
import { event, request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { HotkeyActionBindingSchema, KeyReachSchema, PttConfigSchema } from './records.ts'
import { TYPING } from './typing.ts'

const backgroundCapable = z.object({ backgroundCapable: z.boolean() })

export const hotkeys = {
  'voice.configurePushToTalk': request(PttConfigSchema, backgroundCapable),
  'voice.configureHotkeys': request(
    z.object({ actions: z.array(HotkeyActionBindingSchema) }),
    z.object({ globalCapable: z.boolean() }),
  ),
  'voice.getKeyReach': request(nothing, KeyReachSchema),
  /** What the keyboard is for in the asking window. */
  'voice.setTyping': request(z.enum(TYPING), nothing),

  /** To the main window only. `isElsewhere`: people are busy in another window of ours. */
  'voice.hotkeyPressed': event(z.object({ action: z.string(), isElsewhere: z.boolean() })),
}
