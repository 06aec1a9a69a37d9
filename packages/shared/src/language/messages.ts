import { z } from 'zod'
import { filledText } from '../messages/fields.ts'
import { event, request } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'

export const language = {
  'app.getSystemLocale': request(nothing, z.string()),
  /** A language code or a stored language label. Empty takes the system's language. */
  'app.setLanguage': request(
    mayBeLeftOut(z.object({ language: z.string().optional() })),
    done.extend({ language: filledText }),
  ),

  'app.languageChanged': event(z.object({ language: filledText })),
}
