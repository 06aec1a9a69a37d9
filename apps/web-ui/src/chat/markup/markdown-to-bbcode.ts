/** What people type as Markdown, in the BBCode in which chat lines travel. */
export function renderMarkdownAsBbcode(message: string): string {
  // Finished pieces give way to their number between two NUL characters, so that no later step changes them.
  const finished: string[] = []
  const finish = (piece: string) => `\0${finished.push(piece) - 1}\0`

  const code = message
    .replaceAll('\0', '')
    .replace(/```.*?```/gs, finish)
    .replace(/`[^`\n]+`/g, finish)
  let text = finishElements(code, finish)
    .replace(/!\[[^[\]]*\]\((https?:\/\/[^)\s]+)\)/g, (_, url) => finish(`[img]${url}[/img]`))
    .replace(
      /\[([^[\]]+)\]\((https?:\/\/[^)\s]+)\)/g,
      (_, label, url) => `${finish(`[url=${url}]`)}${label}${finish('[/url]')}`,
    )
    .replace(/(?<=^|[\s(])https?:\/\/[^\s<]+/g, (url) => finish(`[url]${url}[/url]`))
    .replace(/^#{1,6}[ \t]+(.+)$/gm, '[b]$1[/b]')
    .replace(/^>[ \t]?(.+)$/gm, '[i]$1[/i]')
    .replace(/^(?:-{3,}|\*{3,}|_{3,})$/gm, '[hr]')
    .replace(/\*\*([^*]+)\*\*/g, '[b]$1[/b]')
    .replace(/__([^_]+)__/g, '[b]$1[/b]')
    .replace(/~~([^~]+)~~/g, '[s]$1[/s]')
    // A star between blanks multiplies.
    .replace(/(?<!\*)\*(?!\s)([^*\n]+)(?<!\s)\*(?!\*)/g, '[i]$1[/i]')
    .replace(/(?<!_)_(?!\s)([^_\n]+)(?<!\s)_(?!_)/g, '[i]$1[/i]')
    .replace(/^[ \t]*[-*+][ \t]+(.+)$/gm, '• $1')

  // An element can hold the code that was finished before it.
  while (text.includes('\0')) text = text.replace(/\0(\d+)\0/g, (_, index) => finished[index]!)
  return text
    .replace(/```(?:[\w-]*\n)?(.*?)\n?```/gs, '[code]$1[/code]')
    .replace(/`([^`\n]+)`/g, '[code]$1[/code]')
}

/** Wraps the web addresses that stand by themselves. */
export function tagBareUrlsForSend(message: string): string {
  return message.replace(/(?<=^|\s)https?:\/\/[^\s[\]]+/g, '[url]$&[/url]')
}

/**
 * Keeps BBCode as it was typed: from each opening tag to the first closing one, whatever their names. Code ends
 * only where it says so. One pass over the tags, since a search for each partner would take minutes in a line
 * that is nothing but opening tags.
 */
function finishElements(text: string, finish: (piece: string) => string): string {
  let result = ''
  let end = 0
  let opening: RegExpExecArray | undefined
  // A label before a web address is Markdown.
  for (const tag of text.matchAll(/\[(\/?)([^[\]]+)\](?!\(https?:\/\/)/g)) {
    const [whole, slash, name] = tag
    if (!slash) opening ??= tag
    else if (opening && (opening[2] !== 'code' || name === 'code')) {
      const next = tag.index + whole.length
      result += text.slice(end, opening.index) + finish(text.slice(opening.index, next))
      end = next
      opening = undefined
    }
  }
  return result + text.slice(end)
}
