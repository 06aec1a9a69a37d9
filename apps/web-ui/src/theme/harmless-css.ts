/** Other rules load something, or act on the whole page. */
const KEPT_RULES = [
  'CSSStyleRule',
  'CSSNestedDeclarations',
  'CSSMediaRule',
  'CSSSupportsRule',
  'CSSContainerRule',
  'CSSLayerBlockRule',
  'CSSKeyframesRule',
  'CSSKeyframeRule',
]

/**
 * What a stylesheet of strangers changes, without all that could load something: the address alone can tell a server
 * what people type. Chromium reads it, so that nothing is understood otherwise here than where it counts.
 */
export function harmlessCss(text: string): string {
  if (isPlain(text)) return text
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(apart(text))
  cleanRules(sheet)
  return Array.from(sheet.cssRules, ({ cssText }) => cssText).join('\n')
}

/** Most themes hold nothing that is even in question, not in a comment either. Then no window has to wait. */
const isPlain = (text: string) =>
  !LOADS.test(text) && !/@(?!(?:media|supports|container|layer|keyframes)\b)/i.test(text)

/**
 * After "border: 1px solid var(--line); border-left: 0", Chromium no longer tells what the first line says. With an empty
 * rule between them, it does.
 */
function apart(text: string): string {
  let holdsVariable = false
  return text.replace(/\/\*.*?(?:\*\/|$)|"[^"]*"|'[^']*'|url\([^)]*|var\(|[;{}]/gis, (found) => {
    const isSuchLine = found === ';' && holdsVariable
    if (found.length === 1) holdsVariable = false
    if (/^var\($/i.test(found)) holdsVariable = true
    return isSuchLine ? ';&{};' : found
  })
}

type Group = { cssRules: CSSRuleList; deleteRule(index: number): void }

function cleanRules(group: Group): void {
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index] as CSSRule & Partial<Group & { style: CSSStyleDeclaration }>
    if (!KEPT_RULES.includes(rule.constructor.name)) {
      group.deleteRule(index)
      continue
    }
    if (rule.style) cleanStyle(rule.style)
    if (rule.cssRules) cleanRules(rule as Group)
    const isEmpty = rule instanceof CSSStyleRule && rule.style.length + rule.cssRules.length === 0
    if (isEmpty) group.deleteRule(index)
  }
}

function cleanStyle(style: CSSStyleDeclaration): void {
  const remove = (isBad: (value: string) => boolean) => {
    if (isHarmless(style.cssText)) return
    for (const name of Array.from(style)) if (isBad(style.getPropertyValue(name))) style.removeProperty(name)
  }
  remove((value) => !isHarmless(value))
  // What a shorthand with a variable says stands in the whole text alone.
  remove((value) => value === '')
  remove(() => true)
}

/** Pictures that the theme brings along, and parts of the page. */
const OWN_IMAGE =
  /("[^"]*"|'[^']*')|url\(\s*(?:"(?:data:image\/|#)[^"]*"|'(?:data:image\/|#)[^']*'|(?:data:image\/|#)[^"'()\s]*)\s*\)/gi
/** Functions that load, or that the theme has named itself. A backslash may hide any of them. */
const LOADS = /\\|(?:url|src|image|image-set|cross-fade)\(|(?<![-\w\u0080-\uffff])--[-\w\u0080-\uffff]*\(/i

const isHarmless = (value: string) =>
  !LOADS.test(value.replace(OWN_IMAGE, (_image, text: string | undefined) => text ?? ''))
