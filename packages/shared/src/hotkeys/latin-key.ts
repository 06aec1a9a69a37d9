/**
 * What a key types, and on a keyboard of another script what stands in its place on a Latin one: shortcuts are named by
 * that.
 */
export function latinKey({ key, code }: { key: string; code: string }): string {
  const isOfOtherScript = /^[^\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}]$/u.test(key)
  return (isOfOtherScript && latinPlace(code)) || key.toLowerCase()
}

/** The letter or digit in the place of a key, or the sign left of 1. The others change places from layout to layout. */
export function latinPlace(code: string): string {
  return code === 'Backquote' ? '`' : (/^(?:Key|Digit)(.)$/.exec(code)?.[1]?.toLowerCase() ?? '')
}
