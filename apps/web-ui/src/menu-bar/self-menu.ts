import { applyAudioProfile, audioProfileName, loadAudioProfiles } from '../audio/profiles.ts'
import { type AppMenu, type AppMenuItem, asks, entry, opens } from '../menus/menu.ts'
import {
  changeNickname,
  requestTalkPower,
  setChannelCommander,
  withdrawTalkRequest,
} from '../own-client/own-client.ts'
import { chooseSoundPack, openSoundPackFolder } from '../sound-packs/manage-packs.ts'
import { allSoundPacks } from '../sound-packs/packs.ts'
import type { MenuState } from './menu-state.ts'

export function selfMenu(state: MenuState): AppMenu {
  const { t, isConnected, isChannelCommander, unreadOfflineMessages: count } = state
  const disabled = !isConnected
  return {
    id: 'self',
    label: t('menu.self'),
    groups: [
      [
        ...audioProfiles(state),
        entry('hotkey-profile', t('menu.self.hotkeyProfile'), 'hotkeys', {
          ...asks('app.openSettingsWindow', { page: 'keymap' }),
        }),
        entry('sound-pack', t('menu.self.soundPack'), 'soundpack', {
          needs: 'soundPacks.list',
          children: soundPacks(state),
        }),
      ],
      [
        entry('channel-commander', t('menu.self.channelCommander'), 'player_commander_on', {
          disabled,
          checked: isChannelCommander,
          onClick: () => setChannelCommander(!isChannelCommander),
        }),
        entry('request-talk-power', t('menu.self.requestTalkPower'), 'talk_power_request', {
          disabled,
          onClick: requestTalkPower,
        }),
        entry(
          'cancel-talk-power-request',
          t('menu.self.cancelTalkPowerRequest'),
          'talk_power_request_cancel',
          {
            disabled,
            onClick: withdrawTalkRequest,
          },
        ),
        entry(
          'offline-inbox',
          count > 0 ? t('menu.self.offlineInboxCount', { count }) : t('menu.self.offlineInbox'),
          'offline_messages',
          { disabled, needs: 'connection.listOfflineMessages', ...opens('adminTool', { mode: 'inbox' }) },
        ),
        entry('echo-test', t('menu.self.echoTest'), 'activate_microphone', {
          ...opens('echoTestOpen'),
        }),
        entry('whisper-lists', t('menu.self.whisperLists'), 'whisperlists', {
          ...opens('whisperListsDialogOpen'),
        }),
        entry('contacts', t('menu.self.contacts'), 'contact', {
          ...opens('contactsDialogOpen', { uniqueId: '' }),
        }),
        entry('change-nickname', t('menu.self.changeNickname'), 'change_nickname', {
          disabled,
          onClick: changeNickname,
        }),
        entry('audio-settings', t('menu.self.audioSettings'), 'settings', {
          ...asks('app.openSettingsWindow', { page: 'audio' }),
        }),
        entry('identities', t('menu.self.identities'), 'identity_manager', {
          shortcut: 'Ctrl+I',
          ...asks('app.openProfilesWindow'),
        }),
      ],
    ],
  }
}

function audioProfiles({ t, activeAudioProfileId }: MenuState): AppMenuItem[] {
  return loadAudioProfiles().map((profile) => {
    const { id } = profile
    const isActive = id === activeAudioProfileId
    const label = t(isActive ? 'menu.self.audioProfileActive' : 'menu.self.audioProfile', {
      name: audioProfileName(profile),
    })
    return entry(`audio-profile-${id}`, label, 'activate_microphone', {
      needs: 'voice.setInputDevice',
      onClick: () => applyAudioProfile(profile),
    })
  })
}

function soundPacks({ t, soundPackId, importedSoundPacks }: MenuState): AppMenuItem[][] {
  const packs = allSoundPacks(importedSoundPacks).map(({ id, name }) => ({
    id: `sound-pack-${id}`,
    label: name,
    checked: id === soundPackId,
    onClick: () => chooseSoundPack(id),
  }))
  return [
    packs,
    [
      entry('sound-pack-folder', t('menu.self.soundPackFolder'), 'folder', { onClick: openSoundPackFolder }),
      entry('sound-pack-settings', t('menu.self.soundPackManage'), 'settings', {
        ...asks('app.openSettingsWindow', { page: 'sounds' }),
      }),
    ],
  ]
}
