import { z } from 'zod'
import { event, request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { HotkeyActionBindingSchema, KeyReachSchema, PttConfigSchema } from './records.ts'

const backgroundCapable = z.object({ backgroundCapable: z.boolean() })

export const hotkeys = {
  'voice.configurePushToTalk': request(PttConfigSchema, backgroundCapable),
  'voice.configureHotkeys': request(
    z.object({ actions: z.array(HotkeyActionBindingSchema) }),
    z.object({ globalCapable: z.boolean() }),
  ),
  'voice.getKeyReach': request(nothing, KeyReachSchema),
  /** Whether the next key that people press in the asking window becomes a hotkey. Until then, none acts. */
  'voice.setCapturing': request(z.boolean(), nothing),

  /** To the main window only. `isElsewhere`: people are busy in another window of ours. */
  'voice.hotkeyPressed': event(z.object({ action: z.string(), isElsewhere: z.boolean() })),
}
