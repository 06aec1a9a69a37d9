/**
 * Takes the rules out of a theme that look at what people type. It loads nothing itself, since no page of ours may. But
 * pictures of strangers are loaded when they come into view, and by what a theme hides from view it could tell them.
 */
export function removeSpies(sheet: CSSStyleSheet, text: string): void {
  // Most themes hold nothing that is even in question.
  if (/value|\\/i.test(text)) cleanRules(sheet)
}

type Group = { cssRules: CSSRuleList; deleteRule(index: number): void }

/** Chromium writes selectors in one way, however they were written. */
const TYPED_TEXT = /\[(?:[^\]"]*\|)?value\b/i

function cleanRules(group: Group): void {
  for (let index = group.cssRules.length - 1; index >= 0; index -= 1) {
    const rule = group.cssRules[index] as CSSRule & Partial<Group & CSSStyleRule & CSSScopeRule>
    if (TYPED_TEXT.test(`${rule.selectorText}${rule.start}${rule.end}`)) group.deleteRule(index)
    else if (rule.cssRules) cleanRules(rule as Group)
  }
}
