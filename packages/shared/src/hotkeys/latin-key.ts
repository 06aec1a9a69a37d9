/**
 * What a key types, and on a keyboard of another script the letter that stands in its place on a Latin one: shortcuts are
 * named by those.
 */
export function latinKey({ key, code }: { key: string; code: string }): string {
  const isOfOtherScript = /^(?!\p{Script=Latin})\p{L}$/u.test(key)
  return (isOfOtherScript && /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) || key.toLowerCase()
}
