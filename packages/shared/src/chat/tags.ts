export type TextElement = 'strong' | 'em' | 'u' | 's' | 'code' | 'sub' | 'sup'

export const ELEMENTS = new Map<string, TextElement>([
  ['b', 'strong'],
  ['big', 'strong'],
  ['i', 'em'],
  ['italic', 'em'],
  ['u', 'u'],
  ['underlined', 'u'],
  ['s', 's'],
  ['strikethrough', 's'],
  ['code', 'code'],
  ['i-code', 'code'],
  ['icode', 'code'],
  ['sub', 'sub'],
  ['sup', 'sup'],
])

const WITHOUT_VALUE = [...ELEMENTS.keys(), 'br', 'hr', 'hr\\s?/']
/** Other programs lay out whole pages with some of these. Of them only the text stays. */
const WITH_VALUE = 'url img color size font email quote list \\* left center right table tr th td'.split(' ')

/** What stands between the brackets of a tag. In any other brackets people say something, as in "[AFK] back soon". */
export const TAG = `/?(?:${WITHOUT_VALUE.join('|')}|(?:${WITH_VALUE.join('|')})(?:=[^[\\]]*)?)`
