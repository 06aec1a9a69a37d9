/** Whom a client link means. Lines outlive visits, so each part may be missing or outdated. */
export type ClientChatRef = { clid: number | null; uid: string; name: string }

/** A client as a line of text names it, so that the pages can open the client's menu from there. */
export function formatClientChatTag(clid: number, name: string, uid = ''): string {
  const id = Number.isInteger(clid) && clid > 0 ? clid : 0
  const shown = withoutBrackets(name) || `Client ${id || '?'}`
  return `[URL=client://${id}/${uid.trim()}~${encodeURIComponent(shown)}]${shown}[/URL]`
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

export const CLIENT_URL_BBCODE = /\[URL=(client:\/\/\d+\/[^\]~]*~[^\]]*)\](.*?)\[\/URL\]/gis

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
