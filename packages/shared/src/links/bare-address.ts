/** Where a web address ends that stands in a sentence: what goes on behind it is none of it. */
export function bareAddress(text: string): string {
  let end = text.length
  let unopened = text.split(')').length - text.split('(').length
  for (; end > 0; end--) {
    const last = text[end - 1]!
    if (last === ')' && unopened > 0) unopened--
    else if (!'.,;:!?'.includes(last)) break
  }
  return text.slice(0, end)
}
