import { beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { createQuery, deleteQuery, listQueries } from './query-logins.ts'

const PLAIN = 'querycreate client_login_name=tool'
const BOUND = 'querycreate client_login_name=tool cldbid=9'
const forbidden = refusal(2568, 'insufficient client permissions')
const NOT_ALLOWED = /^Keine Berechtigung zum Anlegen/

beforeEach(() => vi.spyOn(console, 'warn').mockReturnValue() && undefined)

test.each([
  { when: 'the own database id is unknown', databaseId: 0, answers: {}, sent: [PLAIN] },
  { when: 'the first form is forbidden', answers: { [PLAIN]: forbidden }, sent: [PLAIN, BOUND] },
  { when: 'the right is there to create any', right: '-1', answers: {}, sent: [BOUND] },
  {
    when: 'the second form fails for another reason',
    answers: { [PLAIN]: forbidden, [BOUND]: refusal(1281, 'empty') },
    sent: [PLAIN, BOUND],
    says: NOT_ALLOWED,
  },
  {
    when: 'both forms are forbidden',
    answers: { [PLAIN]: forbidden, [BOUND]: forbidden },
    sent: [PLAIN, BOUND],
    says: NOT_ALLOWED,
  },
  {
    when: 'the name is taken',
    answers: { [PLAIN]: refusal(4609, 'exists') },
    sent: [PLAIN],
    says: /^Ein ServerQuery-Login „tool“ existiert bereits/,
  },
  { when: 'no password comes', answers: { [PLAIN]: [] }, sent: [PLAIN], says: /kein Passwort zurückgegeben/ },
])('a query login when $when', async ({ databaseId = 9, right = '0', answers, sent, says }) => {
  const { session, model, lines, log } = openServerOperations(
    (line) =>
      (answers as Record<string, Error>)[line] ??
      (line.startsWith('querycreate') ? [{ client_login_password: 'secret' }] : []),
  )
  model.clientProperties.set(1, { client_database_id: String(databaseId) })
  model.neededPermissionsByName.set('b_client_query_create', Number(right))
  const creating = createQuery(session, ' tool ')
  if (says) await expect(creating).rejects.toThrow(says)
  else expect(await creating).toEqual({ username: 'tool', password: 'secret' })
  expect(lines.filter((line) => line !== 'whoami')).toEqual(sent)
  expect(log).toEqual(says ? [] : ['Query „tool“ erstellt'])
})

test('a name that is too short is not even sent', async () => {
  const { session, lines } = openServerOperations()
  await expect(createQuery(session, ' ab ')).rejects.toThrow('Bitte einen gültigen Benutzernamen eingeben')
  expect(lines).toEqual([])
})

test('logins are listed under either name, and a refusal says which permission is missing', async () => {
  const { session } = openServerOperations((): NotifyRow[] => [
    { client_login_name: 'tool', client_unique_identifier: 'ada=', client_bound_server: '1' },
    { username: 'old', client_bound_server: '0' },
    { client_login_name: '' },
  ])
  expect(await listQueries(session)).toEqual([
    { username: 'tool', uniqueId: 'ada=', boundedServer: 1 },
    { username: 'old' },
  ])

  const { session: stranger } = openServerOperations(() => forbidden)
  await expect(listQueries(stranger)).rejects.toThrow('b_client_query_list_own')
  await expect(deleteQuery(stranger, 'tool')).rejects.toThrow('b_client_query_delete_own')
})
