/** Whom a client link means. Lines outlive visits, so each part may be missing or outdated. */
export type ClientChatRef = { clid: number | null; uid: string; name: string }

/** A client as a line of text names it, so that the pages can open the client's menu from there. */
export function formatClientChatTag(clid: number, name: string, uid = ''): string {
  const id = Number.isInteger(clid) && clid > 0 ? clid : 0
  const shown = withoutBrackets(inOneLine(name)) || `Client ${id || '?'}`
  return `[URL=client://${id}/${withoutBrackets(uid)}~${encodeURIComponent(shown)}]${shown}[/URL]`
}

/** The client link of a tag: 'client://', the client id, '/', the unique id, '~' and the encoded nickname. */
export function parseClientChatRef(href: string): ClientChatRef | null {
  const [, clid, uid, name = ''] = /^client:\/\/([^/]*)\/([^~]*)(?:~(.*))?$/is.exec(href.trim()) ?? []
  if (clid === undefined || uid === undefined) return null
  return {
    clid: clientId(clid),
    uid: decoded(uid).trim(),
    name: decoded(name.replaceAll('+', ' ')).trim(),
  }
}

// None of its parts looks for its end through the whole of a long line.
const CLIENT_URL_BBCODE = /\[URL=(client:\/\/\d+\/[^[\]~]*~[^[\]]*)\](.{0,255}?)\[\/URL\]/gis

/** A line in its order: the plain texts, and the clients it names with the name to show. */
export function splitByClientTags(text: string): (string | ClientChatRef)[] {
  const parts: (string | ClientChatRef)[] = []
  let end = 0
  for (const match of text.matchAll(CLIENT_URL_BBCODE)) {
    const ref = parseClientChatRef(match[1]!)!
    parts.push(text.slice(end, match.index), {
      ...ref,
      name: withoutBrackets(match[2]!) || withoutBrackets(ref.name),
    })
    end = match.index + match[0].length
  }
  return [...parts, text.slice(end)].filter((part) => part !== '')
}

/**
 * What somebody else wrote, as a part of a line of ours. With a line of its own and a client link in it, it could
 * say whatever our lines say.
 */
export function asPartOfLine(text: string): string {
  const parts = splitByClientTags(inOneLine(text))
  const named = parts.map((part) => (typeof part === 'string' ? part : part.name)).join('')
  // Half a link would take in what follows it.
  return named.replace(/\[(?=URL=client:)/gi, '(')
}

function inOneLine(text: string): string {
  return text.replace(/[\s\p{Cc}]+/gu, ' ')
}

function withoutBrackets(name: string): string {
  return name.replace(/[[\]]/g, '').trim()
}

function clientId(text: string): number | null {
  const id = Number(text)
  return Number.isSafeInteger(id) && id > 0 ? id : null
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
