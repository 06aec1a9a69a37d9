import { TAG } from '@brondal/shared/chat/tags.ts'
import { bareAddress } from '@brondal/shared/links/bare-address.ts'

// Inside of a word these signs are letters, as in 2*3*4 and my_file_name.
const BOLD_STARS = around('**', '*')
const BOLD_LINES = around('__', '_')
const ITALIC_STARS = around('*', '*\\n')
const ITALIC_LINES = around('_', '_\\n')

/** What people type as Markdown, in the BBCode in which chat lines travel. */
export function renderMarkdownAsBbcode(message: string): string {
  // Finished pieces give way to their number between two NUL characters, so that no later step changes them.
  const finished: string[] = []
  const finish = (piece: string) => `\0${finished.push(piece) - 1}\0`

  const code = message
    .replaceAll('\0', '')
    .replace(/```.*?```/gs, finish)
    .replace(/(?<!\\)`[^`\n]+`/g, finish)
    // As in C:\_old: a tag behind a backslash would only be read as its letters.
    .replace(/\\[[!*_~]/g, finish)
  let text = finishElements(code, finish)
    .replace(/!\[[^[\]]*\]\((https?:\/\/[^)\s]+)\)/g, (_, url) => finish(`[img]${url}[/img]`))
    .replace(
      /\[([^[\]]+)(?<!\\)\]\((https?:\/\/[^)\s]+)\)/g,
      (_, label, url) => `${finish(`[url=${url}]`)}${label}${finish('[/url]')}`,
    )
    .replace(/(?<=^|[\s(])https?:\/\/[^\s<]+/g, (found) => {
      const url = bareAddress(found)
      return `${finish(`[url]${url}[/url]`)}${found.slice(url.length)}`
    })
    .replace(/^#{1,6}[ \t]+(.+)(?<!\\)$/gm, '[b]$1[/b]')
    .replace(/^>[ \t]?(.+)(?<!\\)$/gm, '[i]$1[/i]')
    .replace(/^(?:-{3,}|\*{3,}|_{3,})$/gm, '[hr]')
    .replace(BOLD_STARS, '[b]$1[/b]')
    .replace(BOLD_LINES, '[b]$1[/b]')
    .replace(/~~([^~]+)~~/g, '[s]$1[/s]')
    .replace(ITALIC_STARS, '[i]$1[/i]')
    .replace(ITALIC_LINES, '[i]$1[/i]')
    .replace(/^[ \t]*[-*+][ \t]+(.+)$/gm, '• $1')

  // An element can hold the code that was finished before it.
  while (text.includes('\0')) text = text.replace(/\0(\d+)\0/g, (_, index) => finished[index]!)
  return text
    .replace(/```(?:[\w-]*\n)?(.*?)\n?```/gs, '[code]$1[/code]')
    .replace(/(?<!\\)`([^`\n]+)`/g, '[code]$1[/code]')
}

/**
 * Finds a text between two of these marks, with no blank or bracket that would belong elsewhere at its ends. In it,
 * the sign can only be a letter.
 */
function around(mark: string, excluded: string): RegExp {
  const sign = `[${mark[0]}]`
  const letter = String.raw`[\p{L}\p{N}]`
  const text = `(?:[^${excluded}]|(?<=${letter})${sign}(?=${letter}))+`
  const other = mark.length === 1 ? `${sign}|` : ''
  // Names of files and folders go on behind a dot or a slash.
  const begin = String.raw`(?<!${other}${letter}[./\\]?)${sign}{${mark.length}}(?![\s)\]}])`
  const end = String.raw`(?<![\s([{])${sign}{${mark.length}}(?!${other}[./\\]?${letter})`
  return new RegExp(`${begin}(${text})${end}`, 'gu')
}

/** Wraps the web addresses that stand by themselves. */
export function tagBareUrlsForSend(message: string): string {
  return message.replace(/(?<=^|\s)https?:\/\/[^\s[\]]+/g, (found) => {
    const url = bareAddress(found)
    return `[url]${url}[/url]${found.slice(url.length)}`
  })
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
  for (const tag of text.matchAll(TAGS)) {
    const [whole, name] = tag
    if (!name!.startsWith('/')) opening ??= tag
    else if (opening && (opening[1] !== 'code' || name === '/code')) {
      const next = tag.index + whole.length
      result += text.slice(end, opening.index) + finish(text.slice(opening.index, next))
      end = next
      opening = undefined
    }
  }
  return result + text.slice(end)
}

/** A label before a web address is Markdown. */
const TAGS = new RegExp(String.raw`\[(${TAG})\](?!\(https?:\/\/)`, 'gi')
