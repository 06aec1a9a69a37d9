import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import { TAG } from '@brondal/shared/chat/tags.ts'
import { readSetting } from '../settings/settings.ts'
import { escapeLoneTags } from './markup/lone-tags.ts'
import { renderMarkdownAsBbcode, tagBareUrlsForSend } from './markup/markdown-to-bbcode.ts'

const TAG_START = new RegExp(String.raw`\[(?=${TAG}\])`, 'gi')

/** The line that is sent for what people typed. */
export function prepareOutgoingChat(text: string): string {
  let line = text
  if (readSetting('brondal.settings.chat.markdown')) line = renderMarkdownAsBbcode(escapeLoneTags(text))
  // Those who do not use BBCode mean their brackets.
  else if (!readSetting('brondal.settings.chat.bbcode')) line = text.replace(TAG_START, '\\$&')
  if (readSetting('brondal.settings.chat.detectUrl')) line = tagBareUrlsForSend(line)
  return line.replace(/(?<!\n)\n+$/, '')
}

/** How long the line gets that is sent for it. A text that is far too long does not have to be read for that. */
export const outgoingLength = (text: string): number =>
  text.length > MOST_MESSAGE_CHARACTERS ? text.length : prepareOutgoingChat(text).length

/**
 * What did not go out is not lost: it comes back before what people have begun since, and after what came back earlier.
 */
export function takeBack(line: string, begun: string, earlier: string): { text: string; unsent: string } {
  const isThere = earlier !== '' && `${begun}\n`.startsWith(`${earlier}\n`)
  const unsent = isThere ? `${earlier}\n${line}` : line
  const since = isThere ? begun.slice(earlier.length + 1) : begun
  return { unsent, text: since ? `${unsent}\n${since}` : unsent }
}
