/** A text that names the former product, with today's name. What was written small stays small. */
export function rebrandText(text: string): string {
  return text
    .replace(/my\s*quorvelle/gi, (found) => inCaseOf(found, 'myBrondal'))
    .replace(/quorvelle/gi, (found) => inCaseOf(found, 'Brondal'))
}

const inCaseOf = (found: string, name: string) => (found === found.toLowerCase() ? name.toLowerCase() : name)
