import { z } from 'zod'
import { filledText } from '../messages/fields.ts'

export const ViewPreferencesSchema = z.object({
  showToolbar: z.boolean(),
  showServerTabs: z.boolean(),
  showStatusBar: z.boolean(),
  showMasterVolume: z.boolean(),
  showHostBanner: z.boolean(),
  channelTreePoppedOut: z.boolean(),
  showInfoPanel: z.boolean(),
})
export type ViewPreferences = z.infer<typeof ViewPreferencesSchema>

export const StatusBarDisplayPreferencesSchema = z.object({
  nickname: z.boolean(),
  identity: z.boolean(),
  ping: z.boolean(),
  connectionQuality: z.boolean(),
  serverAddress: z.boolean(),
})
export type StatusBarDisplayPreferences = z.infer<typeof StatusBarDisplayPreferencesSchema>

export const AutostartStateSchema = z.object({
  supported: z.boolean(),
  enabled: z.boolean(),
  /** Such a start stays in the tray. */
  startHidden: z.boolean(),
})
export type AutostartState = z.infer<typeof AutostartStateSchema>

export const OpenSettingsWindowSchema = z.object({ page: filledText.optional() })
