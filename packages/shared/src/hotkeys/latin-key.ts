/**
 * What a key types, and on a keyboard of another script what stands in its place on a Latin one: shortcuts are named by
 * that.
 */
export const latinKey = ({ key, code }: { key: string; code: string }): string =>
  (isOfOtherScript(key) && latinPlace(code)) || key.toLowerCase()

/**
 * Whether a key also counts by its place. Z lies where others have Y, and whoever talks with one must not be heard with
 * the other.
 */
export const countsByPlace = ({ key, code }: { key: string; code: string }): boolean =>
  !code.startsWith('Key') || key.length !== 1 || isOfOtherScript(key)

const isOfOtherScript = (key: string) =>
  /^[^\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}]$/u.test(key)

/** The letter or digit in the place of a key, or the sign left of 1. The others change places from layout to layout. */
export function latinPlace(code: string): string {
  return code === 'Backquote' ? '`' : (/^(?:Key|Digit)(.)$/.exec(code)?.[1]?.toLowerCase() ?? '')
}
