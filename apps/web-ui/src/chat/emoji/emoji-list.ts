/** What an emoji or a group of them is called: in German and in English. */
type Names = [german: string, english: string]
export type Emoji = { text: string; names: Names }
export type EmojiGroup = { names: Names; emoji: Emoji[] }

export const SKIN_TONES = ['', '🏻', '🏼', '🏽', '🏾', '🏿']

/** All emoji in the order in which people know them. Behind each name come further words for it. */
export async function loadEmoji(): Promise<EmojiGroup[]> {
  const { default: list } = await import('./emoji.txt?raw')
  return list
    .trim()
    .split('\n\n')
    .map((block) => {
      const [names, ...rows] = block.split('\n').map((row) => row.split('\t'))
      return {
        names: names as Names,
        emoji: rows.map(([text, ...names]) => ({ text: text!, names: names as Names })),
      }
    })
}

/**
 * The emoji that all words fit, first those that are called so. German and English words find them, whatever language
 * the interface speaks.
 */
export function findEmoji(groups: EmojiGroup[], search: string): Emoji[] {
  const wanted = search.toLowerCase()
  const words = wanted.split(/\s+/)
  const isCalledSo = ({ names }: Emoji) => names.some((name) => name.toLowerCase().startsWith(wanted))
  return groups
    .flatMap(({ emoji }) => emoji)
    .filter(({ names }) => {
      const known = names.join(' ').toLowerCase()
      return words.every((word) => known.includes(word))
    })
    .toSorted((a, b) => Number(isCalledSo(b)) - Number(isCalledSo(a)))
}

/** The emoji in a skin tone, if it shows people and comes in several. */
export function withSkinTone(emoji: string, tone: number): string {
  if (tone === 0) return emoji
  const toned = emoji.replace(/(\p{Emoji_Modifier_Base})\ufe0f?/gu, `$1${SKIN_TONES[tone]}`)
  return /^\p{RGI_Emoji}$/v.test(toned) ? toned : emoji
}
