import { type LocaleCode, migrateLanguageSetting } from '@brondal/shared/i18n/languages.ts'
import {
  DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES,
  DEFAULT_VIEW_PREFERENCES,
} from '@brondal/shared/preferences/defaults.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { defaultAudioProfiles, readAudioProfiles } from '../audio/audio-profile.ts'
import { readClientAudio } from '../audio/client-volume.ts'
import { AUDIO_SETTINGS } from '../audio/stored-audio.ts'
import { readContacts } from '../contacts/contact.ts'
import { normalizeContactSettings } from '../contacts/defaults.ts'
import { readHotkeys } from '../hotkeys/actions.ts'
import { type MessagePresets, parsePresetList, readPresets } from '../message-presets/preset.ts'
import { EVENT_SETTINGS } from '../notifications/event-settings.ts'
import { INCOMING_RIGHTS, readHistoryEntry } from '../whisper/incoming.ts'
import { readWhisperList } from '../whisper/lists.ts'
import {
  color,
  fields,
  flag,
  json,
  type Kind,
  list,
  number,
  oneOf,
  record,
  text,
  wholeNumber,
} from './kinds.ts'

const language: Kind<LocaleCode | null> = {
  // The system's, see `i18n/language.ts`.
  byDefault: null,
  read: (text) => (text.trim() ? migrateLanguageSetting(text) : undefined),
  write: (locale) => locale ?? '',
}

/**
 * All that the pages remember, by its key in local storage. In the place of a "*" stands a name, such as a server's id.
 * What checks a list or a record lives in a file that reads no settings itself.
 */
export const SETTINGS = {
  'brondal.settings.activePage': text('application'),
  'brondal.settings.application.language': language,
  'brondal.settings.application.fontSize': oneOf(['12', '14', '16'], '14'),
  'brondal.settings.appearance.theme': oneOf(['dark', 'light'], 'dark'),
  'brondal.settings.appearance.talkGlowColor': color('#4cbeff'),
  'brondal.settings.appearance.whisperTalkGlowColor': color('#c90b0e'),
  'brondal.settings.appearance.channelCommanderTalkGlowColor': color('#afa200'),
  'brondal.settings.showAllPermissions': flag(false),
  'brondal.settings.hotkeys.global': flag(true),
  'brondal.hotkeys': record(readHotkeys),

  // "0" from when new people are first asked for their name until they have answered everything, "1" from then on.
  'brondal.settings.setup.completed': oneOf(['', '0', '1'], ''),
  'brondal.announcement.orla.seen': oneOf(['', '1'], ''),
  'brondal.settings.profiles.defaultId': text(),
  'brondal.client.lastAddress': text(PRODUCT.publicServer),
  'brondal.client.lastNickname': text(),

  'brondal.settings.chat.fixedTimestamp': flag(false),
  'brondal.settings.chat.colloquialTimestamp': flag(true),
  'brondal.settings.chat.highlightName': flag(true),
  'brondal.settings.chat.highlightWords': text(),
  'brondal.settings.chat.autoLoadImages': flag(false),
  'brondal.settings.chat.switchClient': flag(true),
  'brondal.settings.chat.switchChannel': flag(true),
  'brondal.settings.chat.coloredEmoji': flag(true),
  'brondal.settings.chat.detectUrl': flag(true),
  'brondal.settings.chat.markdown': flag(true),
  'brondal.settings.chat.bbcode': flag(false),
  'brondal.settings.chat.fontSize': wholeNumber(100, { min: 70, max: 150 }),
  'brd2.chat.display': fields({ showEmoticons: true, showLineMarkers: false }),
  'brd2.chat.lastEmoji': text('😀'),
  'brd2.chat.recentEmoji': text(),
  'brd2.chat.skinTone': wholeNumber(0, { min: 0, max: 5 }),

  ...EVENT_SETTINGS,

  ...AUDIO_SETTINGS,
  'brondal.settings.audio.browserOutputSinkId': text(),
  'brondal.settings.audio.micTestMonitor': flag(false),
  'brondal.settings.audio.soundpackVolume': wholeNumber(21, { min: 0, max: 100 }),
  'brondal.settings.clientAudio.*': record(readClientAudio),
  'brondal.audioProfiles': json(defaultAudioProfiles(), readAudioProfiles),
  'brondal.audioProfile.active': text('ptt'),
  'brondal.whisperLists': list(readWhisperList),
  'brondal.whisperHistory': list(readHistoryEntry),
  'brondal.settings.whisper.incomingRights': oneOf(INCOMING_RIGHTS, 'contacts-allow'),
  'brondal.settings.whisper.autoOpenHistory': flag(true),
  'brondal.settings.whisper.historyTtlMinutes': wholeNumber(5, { min: 1, max: 120 }),

  'brondal.contacts.v1': json([], readContacts),
  'brondal.contacts.defaults.v1': record(normalizeContactSettings),
  'brondal.client.awayMessage': text(),
  'brondal.client.awayPresets': json([], (stored) => parsePresetList(stored, 'away')),
  'brondal.client.messagePresets': json<Partial<MessagePresets>>({}, readPresets),

  'brd2.view.display': fields(DEFAULT_VIEW_PREFERENCES),
  'brd2.statusBar.display': fields(DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES),
  'brd2.statusNews.dismissed': list((id) => (id && typeof id === 'string' ? id : undefined)),
  'brd2.fileBrowser.downloadDir': text(),
  'brd2.layout.treeInfoSplit': number(28, { min: 0, max: 100 }),
  'brd2.layout.chatSplit': number(84, { min: 0, max: 100 }),
  'brd2.layout.treeColumnPx': wholeNumber(480, { min: 320, max: 560 }),
}

/** A change is told to the window that made it by an event with the name of the key, or with one of these. */
export const CHANGE_EVENTS: { [Key in keyof typeof SETTINGS]?: string } = {
  'brondal.hotkeys': 'brondal-hotkeys-changed',
  'brondal.whisperLists': 'brondal-whisper-lists-changed',
  'brondal.whisperHistory': 'brondal-whisper-history-changed',
  'brondal.contacts.v1': 'brondal-contacts-changed',
  'brondal.contacts.defaults.v1': 'brondal-contacts-changed',
  'brondal.client.messagePresets': 'brondal:message-presets-changed',
  'brondal.settings.audio.masterVolume': 'brd2:master-volume',
  'brd2.view.display': 'brd2:view-preferences',
  'brd2.statusBar.display': 'brd2:status-bar-display-preferences',
}
