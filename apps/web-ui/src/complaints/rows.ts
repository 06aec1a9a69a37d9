import type { ComplaintEntry } from '@brondal/shared/complaints/records.ts'
import { getIntlLocale } from '../i18n/language.ts'

/** A complaint, or the name of the one whom those below are about. */
export type ComplaintRow = ComplaintEntry | Pick<ComplaintEntry, 'targetDatabaseId' | 'targetName'>

/** As the server lists them, or those about the same person together. */
export function complaintRows(complaints: ComplaintEntry[], isGrouped: boolean): ComplaintRow[] {
  if (!isGrouped) return complaints
  const { compare } = new Intl.Collator(getIntlLocale())
  const byTarget = complaints.toSorted(
    (a, b) => compare(a.targetName, b.targetName) || a.targetDatabaseId - b.targetDatabaseId,
  )
  return byTarget.flatMap((complaint, index) => {
    const { targetDatabaseId, targetName } = complaint
    const isFirst = byTarget[index - 1]?.targetDatabaseId !== targetDatabaseId
    return isFirst ? [{ targetDatabaseId, targetName }, complaint] : [complaint]
  })
}

export function keyOf(row: ComplaintRow): string {
  return 'message' in row
    ? `${row.targetDatabaseId} ${row.fromDatabaseId} ${row.timestamp}`
    : String(row.targetDatabaseId)
}
