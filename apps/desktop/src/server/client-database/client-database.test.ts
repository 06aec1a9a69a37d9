/*
 * Runs the client database functions against a server played by a callback, which gets each
 * command line and returns rows. The recorded lines show how many commands went out, and the
 * results show what was made of the answers. Covered are the ends of paging, the limit and order
 * of a search, and the field names of a row.
 */
import { expect, test } from 'vitest'
import { openServerOperations } from '../testing.ts'
import { findClientDb, listClientDb, mapClientDbRow } from './client-database.ts'

/**
 * Ids run from start + 1 to end, so rowsFrom(400, 400) is an empty page. A start beyond the end
 * gives an empty page as well.
 */
const rowsFrom = (start: number, end: number) =>
  Array.from({ length: Math.max(0, end - start) }, (_, at) => ({ cldbid: String(start + at + 1) }))

/** A server that `known` people have been to. */
const databaseOf = (known: number) => (line: string) => {
  const start = Number(/start=(\d+)/.exec(line)?.[1])
  return rowsFrom(start, Math.min(known, start + 200))
}

// 450 people come as 200, 200 and 50, and the short page ends the list. 400 need a third, empty
// page to show the end. 5000 stop at ten pages of 200. A server without pages sends its 300 twice,
// and the second time brings nobody new.
test.each([
  { when: 'the last page is not full', answer: databaseOf(450), pages: 3, listed: 450 },
  { when: 'the last page is full', answer: databaseOf(400), pages: 3, listed: 400 },
  { when: 'there are more than anybody reads', answer: databaseOf(5000), pages: 10, listed: 2000 },
  { when: 'the server knows of no pages', answer: () => rowsFrom(0, 300), pages: 2, listed: 300 },
])('the client database when $when', async ({ answer, pages, listed }) => {
  const { session, lines } = openServerOperations(answer)
  expect(await listClientDb(session, { start: 0, duration: 200 })).toHaveLength(listed)
  expect(lines).toHaveLength(pages)
})

test('a search reads the first 50 people in detail', async () => {
  // The search yields 70 ids and the first one again. The detail rows carry no id, so the expected
  // id 50 at the end comes from the question and not from the answer.
  const { session, lines } = openServerOperations((line) =>
    line.startsWith('clientdbfind') ? [...rowsFrom(0, 70), { cldbid: '1' }] : [{ client_nickname: 'Eve' }],
  )
  const found = await findClientDb(session, { pattern: ' eve= ', byUniqueId: true })
  expect(lines.slice(0, 2)).toEqual(['clientdbfind pattern=eve= -uid', 'clientdbinfo cldbid=1'])
  expect(found).toHaveLength(50)
  expect(found.at(-1)).toMatchObject({ clientDatabaseId: 50, nickname: 'Eve' })

  // Emptying the record shows that a blank pattern sends no command.
  lines.length = 0
  expect(await findClientDb(session, { pattern: ' ', byUniqueId: false })).toEqual([])
  expect(lines).toEqual([])
})

test('a person is read from all names that servers give their fields', () => {
  expect(
    mapClientDbRow({ cdb_id: '4', nickname: 'Eve', uid: ' e= ', created: '5', client_lastip: ' ' }),
  ).toEqual({
    clientDatabaseId: 4,
    nickname: 'Eve',
    uniqueId: 'e=',
    created: 5,
    lastConnected: 0,
    totalConnections: 0,
  })
  // An id of 0 makes the row count as nobody.
  expect(mapClientDbRow({ cldbid: '0', client_nickname: 'Nobody' })).toBeUndefined()
})
