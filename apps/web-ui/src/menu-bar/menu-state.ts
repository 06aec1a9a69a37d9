import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import type { ViewPreferences } from '@brondal/shared/preferences/records.ts'
import type { ImportedSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { useMemo } from 'react'
import { useActiveAudioProfileId } from '../audio/profiles.ts'
import type { Hotkeys } from '../hotkeys/actions.ts'
import { currentHotkeys } from '../hotkeys/stored.ts'
import { useI18n } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import { findOwnClient } from '../store/walk-tree.ts'

/** What the menus depend on. */
export type MenuState = ReturnType<typeof useI18n> & {
  isConnected: boolean
  isConnecting: boolean
  canDisconnect: boolean
  isChannelCommander: boolean
  activeAudioProfileId: string
  soundPackId: string
  importedSoundPacks: readonly ImportedSoundPack[]
  unreadOfflineMessages: number
  hasSpatialVoice: boolean
  bookmarks: Bookmark[]
  plugins: readonly PluginListEntry[]
  view: ViewPreferences
  hotkeys: Hotkeys
}

/** The same record until one of its fields changes. */
export function useMenuState(): MenuState {
  const i18n = useI18n()
  const [view] = useViewPreferences()
  const connectionState = useClientStore((state) => state.connectionState)
  const hasTabs = useClientStore((state) => state.connections.length > 0)
  const isChannelCommander = useClientStore(
    ({ tree }) => findOwnClient(tree)?.flags?.includes('channel-commander') ?? false,
  )
  const activeAudioProfileId = useActiveAudioProfileId()
  const ownHotkeys = useSetting('brondal.hotkeys')
  const soundPackId = useSetting('brondal.settings.audio.soundpack')
  const importedSoundPacks = useClientStore((state) => state.importedSoundPacks)
  const unreadOfflineMessages = useClientStore((state) => state.unreadOfflineMessages)
  const hasSpatialVoice = useClientStore(({ spatialState }) => !!spatialState?.enabled)
  const bookmarks = useClientStore((state) => state.bookmarks)
  const plugins = useClientStore((state) => state.plugins)

  return useMemo(
    () => ({
      ...i18n,
      view,
      hotkeys: currentHotkeys(ownHotkeys),
      bookmarks,
      plugins,
      isChannelCommander,
      activeAudioProfileId,
      soundPackId,
      importedSoundPacks,
      unreadOfflineMessages,
      hasSpatialVoice,
      isConnected: connectionState === 'connected',
      isConnecting: connectionState === 'connecting',
      canDisconnect: hasTabs || ['connected', 'connecting', 'reconnecting'].includes(connectionState),
    }),
    [
      i18n,
      view,
      ownHotkeys,
      bookmarks,
      plugins,
      isChannelCommander,
      activeAudioProfileId,
      soundPackId,
      importedSoundPacks,
      unreadOfflineMessages,
      hasSpatialVoice,
      connectionState,
      hasTabs,
    ],
  )
}
