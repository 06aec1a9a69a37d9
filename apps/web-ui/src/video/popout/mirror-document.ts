import { dressIn, ensureThemeElement } from '../../theme/active-theme.ts'

/**
 * Dresses another document as this page is dressed, now and after each change: in its colours, sizes, language, styles
 * and theme. The returned function ends it.
 */
export function mirrorDocument(source: Document, target: Document): () => void {
  const roots = [source.documentElement, source.body] as const
  const copyRoots = () => {
    copyAttributes(source.documentElement, target.documentElement)
    copyAttributes(source.body, target.body)
  }
  copyRoots()
  for (const node of source.head.children) copyStyle(node, target)

  const sourceTheme = ensureThemeElement()
  const targetTheme = target.documentElement.appendChild(target.createElement('style'))
  const copyTheme = () => dressIn(sourceTheme.textContent, targetTheme)
  copyTheme()

  const attributes = new MutationObserver(copyRoots)
  for (const root of roots) attributes.observe(root, { attributes: true })
  // Views bring their styles when they are first drawn.
  const styles = new MutationObserver((changes) => {
    for (const { addedNodes } of changes) for (const node of addedNodes) copyStyle(node, target)
  })
  styles.observe(source.head, { childList: true })
  const theme = new MutationObserver(copyTheme)
  theme.observe(sourceTheme, { childList: true, characterData: true, subtree: true })
  return () => {
    for (const observer of [attributes, styles, theme]) observer.disconnect()
  }
}

function copyAttributes(source: Element, target: Element): void {
  for (const name of target.getAttributeNames()) if (!source.hasAttribute(name)) target.removeAttribute(name)
  for (const { name, value } of source.attributes) target.setAttribute(name, value)
}

function copyStyle(node: Node, target: Document): void {
  const isLink = node instanceof HTMLLinkElement && node.rel === 'stylesheet'
  if (!isLink && !(node instanceof HTMLStyleElement)) return
  const copy = target.head.appendChild(target.createElement(isLink && !node.sheet ? 'link' : 'style'))
  // Nobody sees the window without what is loaded already.
  if (node.sheet) copy.textContent = Array.from(node.sheet.cssRules, ({ cssText }) => cssText).join('\n')
  // A blank page has no address that a relative one could start from.
  else if (isLink) Object.assign(copy, { rel: 'stylesheet', href: node.href })
}
