import type { StatusBarDisplayPreferences, ViewPreferences } from './records.ts'

// Changes arrive as partial records, so the defaults stand apart: inside a record they would fill the absent
// fields of a change and reset what people had chosen.

export const DEFAULT_VIEW_PREFERENCES: ViewPreferences = {
  showToolbar: true,
  showServerTabs: true,
  showStatusBar: true,
  showMasterVolume: true,
  showHostBanner: true,
  channelTreePoppedOut: false,
  showInfoPanel: true,
}

export const DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES: StatusBarDisplayPreferences = {
  nickname: true,
  identity: false,
  ping: false,
  connectionQuality: true,
  serverAddress: false,
}
