import { renderMarkdownAsBbcode, tagBareUrlsForSend } from './markup/markdown-to-bbcode.ts'
import { loadChatFormat } from './preferences.ts'

/** The line that is sent for what people typed. */
export function prepareOutgoingChat(text: string): string {
  const { markdown, bbcode, detectUrl } = loadChatFormat()
  let line = text
  if (markdown) line = renderMarkdownAsBbcode(text)
  // Those who do not use BBCode mean their brackets.
  else if (!bbcode) line = text.replaceAll('[', '\\[')
  if (detectUrl) line = tagBareUrlsForSend(line)
  return line.replace(/(?<!\n)\n+$/, '')
}
