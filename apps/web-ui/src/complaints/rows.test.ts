import { expect, test } from 'vitest'
import { complaintRows } from './rows.ts'

test('people of one name keep their complaints apart', () => {
  const about = (targetDatabaseId: number, targetName: string, message: string) => ({
    ...{ targetDatabaseId, targetName, message },
    ...{ fromDatabaseId: 2, fromName: 'Ada', timestamp: 1 },
  })
  const complaints = [about(8, 'Eve', 'a'), about(9, 'Eve', 'b'), about(8, 'Eve', 'c'), about(7, 'Bob', 'd')]
  const shown = complaintRows(complaints, true).map((row) =>
    'message' in row ? row.message : row.targetName,
  )
  expect(shown).toEqual(['Bob', 'd', 'Eve', 'a', 'c', 'Eve', 'b'])
})
