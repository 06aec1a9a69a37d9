import { t } from '../i18n/app-locale.ts'

/** The wanted label, with a number behind it when another bookmark has it already. */
export function uniqueBookmarkLabel(desired: string, existingLabels: string[]): string {
  const wanted = desired.trim() || t('bookmarks.unnamed')
  const taken = new Set(existingLabels.map((label) => label.trim().toLowerCase()))
  // Only the first blank begins a match, or a long row of them would take for ever.
  const base = wanted.replace(/(?<!\s)\s+\(\d+\)$/, '')
  let label = wanted
  for (let number = 1; taken.has(label.toLowerCase()); number++) label = `${base} (${number})`
  return label
}
