type SpacerAlignment = 'left' | 'center' | 'right' | 'repetitive'

const ALIGNMENTS = new Map<string, SpacerAlignment>([
  ['l', 'left'],
  ['c', 'center'],
  ['r', 'right'],
  ['*', 'repetitive'],
])

/**
 * What the tree shows of a channel's name. At the top level a tag such as '[cspacer1]' makes the channel a spacer,
 * whose text stands behind the tag.
 */
export function parseChannelName(
  name: string,
  isRoot: boolean,
): { name: string; alignment: SpacerAlignment | null } {
  const [, tag = '', text = ''] = (isRoot && /^\[([^\]]*)\](.*)$/s.exec(name)) || []
  const side = tag.startsWith('spacer') ? 'l' : tag.charAt(0)
  const alignment = tag.includes('spacer') && ALIGNMENTS.get(side)
  return alignment ? { name: text, alignment } : { name, alignment: null }
}
