import { fields, flag, text, wholeNumber } from '../settings/kinds.ts'

export const CHAT_SETTINGS = {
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
}
