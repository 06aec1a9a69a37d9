import { type LocaleCode, migrateLanguageSetting } from '@brondal/shared/i18n/languages.ts'
import { DEFAULT_VIEW_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import { color, fields, flag, type Kind, number, oneOf, text, wholeNumber } from './kinds.ts'

const language: Kind<LocaleCode | null> = {
  // The system's, see `i18n/language.ts`.
  byDefault: null,
  read: (text) => (text.trim() ? migrateLanguageSetting(text) : undefined),
  write: (locale) => locale ?? '',
}

/** What the pages remember as a whole. The rest is named by its subject: see `settings` in `store/subject.ts`. */
export const SETTINGS = {
  'brondal.settings.activePage': text('application'),
  'brondal.settings.application.language': language,
  'brondal.settings.application.fontSize': oneOf(['12', '14', '16'], '14'),
  'brondal.settings.appearance.theme': oneOf(['dark', 'light'], 'dark'),
  'brondal.settings.appearance.talkGlowColor': color('#4cbeff'),
  'brondal.settings.appearance.whisperTalkGlowColor': color('#c90b0e'),
  'brondal.settings.appearance.channelCommanderTalkGlowColor': color('#afa200'),
  /** Whether the banners of servers stand still. */
  'brondal.settings.hostnameBackdrop': flag(false),
  'brd2.view.display': { ...fields(DEFAULT_VIEW_PREFERENCES), changeEvent: 'brd2:view-preferences' },
  'brd2.layout.treeInfoSplit': number(28, { min: 0, max: 100 }),
  'brd2.layout.chatSplit': number(84, { min: 0, max: 100 }),
  'brd2.layout.treeColumnPx': wholeNumber(480, { min: 320, max: 560 }),
}
