import { z } from 'zod'
import { anyTabRequest, event, request, send } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  AutostartStateSchema,
  OpenSettingsWindowSchema,
  StatusBarDisplayPreferencesSchema,
  ViewPreferencesSchema,
} from './records.ts'

export const preferences = {
  /** Whether passwords and logins outlast the application. */
  'app.keepsSecrets': request(nothing, z.boolean()),
  'app.openSettingsWindow': anyTabRequest(mayBeLeftOut(OpenSettingsWindowSchema), done),
  'app.getAutostart': request(nothing, AutostartStateSchema),
  'app.setAutostart': request(
    AutostartStateSchema.pick({ enabled: true, startHidden: true }).partial(),
    AutostartStateSchema,
  ),
  'app.getViewPreferences': request(nothing, ViewPreferencesSchema),
  'app.setViewPreferences': request(mayBeLeftOut(ViewPreferencesSchema.partial()), ViewPreferencesSchema),
  'app.getStatusBarPreferences': request(nothing, StatusBarDisplayPreferencesSchema),
  'app.setStatusBarPreferences': request(
    mayBeLeftOut(StatusBarDisplayPreferencesSchema.partial()),
    StatusBarDisplayPreferencesSchema,
  ),

  /** What a page has put into its storage, or taken out of it. */
  'app.stored': send(z.object({ key: z.string(), text: z.string().nullable() })),

  'app.viewPreferencesChanged': event(ViewPreferencesSchema),
  'app.statusBarPreferencesChanged': event(StatusBarDisplayPreferencesSchema),
}
