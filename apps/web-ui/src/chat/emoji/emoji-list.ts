import { type LocaleCode, loadEmoji } from '@brondal/shared/i18n/languages.ts'

/** Behind the name come further words for it. */
export type Emoji = { text: string; name: string; words: string }
type EmojiGroup = { name: string; emoji: Emoji[] }

export const SKIN_TONES = ['', '🏻', '🏼', '🏽', '🏾', '🏿']

const lists = new Map<LocaleCode, Promise<EmojiGroup[]>>()

/** All emoji in the order in which people know them. One language has always the same promise. */
export function emojiIn(locale: LocaleCode): Promise<EmojiGroup[]> {
  const list = lists.get(locale) ?? loadEmoji(locale).then(readGroups)
  lists.set(locale, list)
  return list
}

/** The emoji that all words fit, first those that are called so. */
export function findEmoji(groups: EmojiGroup[], search: string): Emoji[] {
  const wanted = search.toLowerCase()
  const parts = wanted.split(/\s+/)
  return groups
    .flatMap(({ emoji }) => emoji)
    .filter(({ words }) => parts.every((part) => words.includes(part)))
    .toSorted((a, b) => Number(b.words.startsWith(wanted)) - Number(a.words.startsWith(wanted)))
}

/** The emoji in a skin tone, if it shows people and comes in several. */
export function withSkinTone(emoji: string, tone: number): string {
  if (tone === 0) return emoji
  const toned = emoji.replace(/(\p{Emoji_Modifier_Base})\ufe0f?/gu, `$1${SKIN_TONES[tone]}`)
  return /^\p{RGI_Emoji}$/v.test(toned) ? toned : emoji
}

function readGroups(list: string): EmojiGroup[] {
  return list
    .trim()
    .split('\n\n')
    .map((block) => {
      const [name = '', ...rows] = block.split('\n')
      return { name, emoji: rows.map(readEmoji) }
    })
}

function readEmoji(row: string): Emoji {
  const [text = '', words = ''] = row.split('\t')
  return { text, name: words.split(', ', 1)[0]!, words: words.toLowerCase() }
}
