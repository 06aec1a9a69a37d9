/** The wanted name, with a number behind it when something else is called that already. */
export function freeName(wanted: string, others: readonly string[]): string {
  const taken = new Set(others.map((name) => name.trim().toLowerCase()))
  // Only the first blank begins a match, or a long row of them would take for ever.
  const base = wanted.replace(/(?<!\s)\s+\(\d+\)$/, '')
  let name = wanted
  for (let number = 1; taken.has(name.toLowerCase()); number++) name = `${base} (${number})`
  return name
}
