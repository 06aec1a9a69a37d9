import { type LocaleCode, migrateLanguageSetting } from '@brondal/shared/i18n/languages.ts'
import {
  DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES,
  DEFAULT_VIEW_PREFERENCES,
} from '@brondal/shared/preferences/defaults.ts'
import { defaultAudioProfiles, readAudioProfiles } from '../audio/audio-profile.ts'
import { readClientAudio } from '../audio/client-volume.ts'
import { readContacts } from '../contacts/contact.ts'
import { normalizeContactSettings } from '../contacts/defaults.ts'
import { readHotkeys } from '../hotkeys/actions.ts'
import { type MessagePresets, parsePresetList, readPresets } from '../message-presets/preset.ts'
import { EVENT_SETTINGS } from '../notifications/event-settings.ts'
import { readWhisperList } from '../whisper/lists.ts'
import { fields, flag, json, type Kind, list, number, record, text, wholeNumber } from './kinds.ts'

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
  'brondal.settings.application.language': language,
  'brondal.settings.hotkeys.global': flag(true),
  'brondal.hotkeys': record(readHotkeys),

  'brondal.settings.profiles.defaultId': text(),
  // `npm start` brings a server along.
  'brondal.client.lastAddress': text('localhost'),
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
  'brd2.chat.display': fields({ showEmoticons: true, showLineMarkers: false }),
  'brd2.chat.lastEmoji': text('😀'),
  'brd2.chat.recentEmoji': text(),
  'brd2.chat.skinTone': wholeNumber(0, { min: 0, max: 5 }),

  ...EVENT_SETTINGS,

  'brondal.settings.audio.inputDeviceName': text(),
  'brondal.settings.audio.outputDeviceName': text(),
  'brondal.settings.clientAudio.*': record(readClientAudio),
  'brondal.audioProfiles': json(defaultAudioProfiles(), readAudioProfiles),
  'brondal.audioProfile.active': text('ptt'),
  'brondal.whisperLists': list(readWhisperList),

  'brondal.contacts.v1': json([], readContacts),
  'brondal.contacts.defaults.v1': record(normalizeContactSettings),
  'brondal.client.awayMessage': text(),
  'brondal.client.awayPresets': json([], (stored) => parsePresetList(stored, 'away')),
  'brondal.client.messagePresets': json<Partial<MessagePresets>>({}, readPresets),

  'brd2.view.display': fields(DEFAULT_VIEW_PREFERENCES),
  'brd2.statusBar.display': fields(DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES),
  'brd2.statusNews.dismissed': list((id) => (id && typeof id === 'string' ? id : undefined)),
  'brd2.layout.treeInfoSplit': number(28, { min: 0, max: 100 }),
  'brd2.layout.treeColumnPx': wholeNumber(480, { min: 320, max: 560 }),
}

/** A change is told to the window that made it by an event with the name of the key, or with one of these. */
export const CHANGE_EVENTS: { [Key in keyof typeof SETTINGS]?: string } = {
  'brondal.hotkeys': 'brondal-hotkeys-changed',
  'brondal.whisperLists': 'brondal-whisper-lists-changed',
  'brondal.contacts.v1': 'brondal-contacts-changed',
  'brondal.contacts.defaults.v1': 'brondal-contacts-changed',
  'brondal.client.messagePresets': 'brondal:message-presets-changed',
  'brd2.view.display': 'brd2:view-preferences',
  'brd2.statusBar.display': 'brd2:status-bar-display-preferences',
}
