import { readSetting } from '../settings/settings.ts'
import { renderMarkdownAsBbcode, tagBareUrlsForSend } from './markup/markdown-to-bbcode.ts'

/** The line that is sent for what people typed. */
export function prepareOutgoingChat(text: string): string {
  let line = text
  if (readSetting('brondal.settings.chat.markdown')) line = renderMarkdownAsBbcode(text)
  // Those who do not use BBCode mean their brackets.
  else if (!readSetting('brondal.settings.chat.bbcode')) line = text.replaceAll('[', '\\[')
  if (readSetting('brondal.settings.chat.detectUrl')) line = tagBareUrlsForSend(line)
  return line.replace(/(?<!\n)\n+$/, '')
}
