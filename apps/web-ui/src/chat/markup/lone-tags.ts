import { TAG } from '@brondal/shared/chat/tags.ts'

// Code, web addresses, labels before one, and what is escaped already stay as they are.
const TOKENS = new RegExp(
  [
    '```.*?```',
    String.raw`(?<!\\)\`[^\`\n]+\``,
    String.raw`\[(?<code>(?:i-?)?code)\].*?\[/\k<code>\]`,
    String.raw`(?<=^|[\s(])https?:\/\/[^\s<]+`,
    String.raw`\\\[`,
    String.raw`\[(?!/?[bh]r\b)(?<tag>${TAG})\](?!\(https?:\/\/)`,
  ].join('|'),
  'gis',
)

/** A tag without its partner is text, as in "a[i] = b[i]". Readers would take it out. */
export function escapeLoneTags(text: string): string {
  const lone: { name: string; index: number }[] = []
  for (const { index, groups } of text.matchAll(TOKENS)) {
    if (!groups?.tag) continue
    const name = groups.tag.toLowerCase().replace(/=.*/s, '')
    const closed = name.startsWith('/') ? name.slice(1) : null
    const partner = closed === null ? -1 : lone.findLastIndex((opening) => opening.name === closed)
    if (partner < 0) lone.push({ name, index })
    else lone.splice(partner, 1)
  }
  return lone.reduceRight((line, { index }) => `${line.slice(0, index)}\\${line.slice(index)}`, text)
}
