import type { RequestChannel } from '@brondal/shared/messages/index.ts'
import type { ViewPreferences } from '@brondal/shared/preferences/records.ts'

type ViewSwitch = {
  field: keyof ViewPreferences
  /** Its part of the interface texts' names. */
  text:
    | 'toolbar'
    | 'serverTabs'
    | 'statusBar'
    | 'channelTreePopout'
    | 'infoPanel'
    | 'hostBanner'
    | 'masterVolume'
  /** Of the sprite, without "client-". */
  icon: string
  /** The request by which a window knows that there is something to show. */
  needs?: RequestChannel
}

/** What people can show and hide, in the order of the menus. */
export const VIEW_SWITCHES: ViewSwitch[] = [
  { field: 'showToolbar', text: 'toolbar', icon: 'iconsview' },
  { field: 'showServerTabs', text: 'serverTabs', icon: 'server_green' },
  { field: 'showStatusBar', text: 'statusBar', icon: 'ping_4' },
  { field: 'channelTreePoppedOut', text: 'channelTreePopout', icon: 'channel_popout' },
  { field: 'showInfoPanel', text: 'infoPanel', icon: 'message_info' },
  { field: 'showHostBanner', text: 'hostBanner', icon: 'iconviewer' },
  { field: 'showMasterVolume', text: 'masterVolume', icon: 'volume', needs: 'voice.setMasterVolume' },
]
