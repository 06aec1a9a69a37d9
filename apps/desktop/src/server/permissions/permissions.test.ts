import { getEffectivePermissionRowIndexes } from '@brondal/shared/permissions/effective.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TestSession } from '../../session/test-session.ts'
import { openTestServer, type TestServer } from '../testing.ts'
import { fetchCatalogFromServer } from './catalog.ts'
import { createGroup } from './groups.ts'
import { addGroupClient, listGroupClients, resolveClientDatabaseId } from './members.ts'
import { getPermissionOverview } from './overview.ts'
import { listValues, setValue } from './values.ts'

const KICK = 'i_client_kick_from_server_power'

let server: TestServer
let ada: TestSession
let bert: TestSession

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await openTestServer()
  ada = await server.enter('Ada')
  bert = await server.enter('Bert')
})

afterEach(async () => {
  await server.close()
  vi.restoreAllMocks()
})

test('a group gives its members a power, and no more', async () => {
  const { id: groupId } = await createGroup(ada.session, { target: 'server', name: 'Moderation', type: 1 })
  const subject = { kind: 'server-group', groupId } as const
  await setValue(ada.session, { subject, name: KICK, mode: 'value', value: 30 })
  await setValue(ada.session, { subject, name: KICK, mode: 'grant', value: 50 })
  const clientId = bert.service.ownClientId()
  const { clientDatabaseId } = await resolveClientDatabaseId(ada.session, { clientId })
  await addGroupClient(ada.session, { groupId, clientDatabaseId })

  expect(await listValues(ada.session, subject)).toMatchObject([{ name: KICK, value: 30, granted: 50 }])
  expect(await listGroupClients(ada.session, groupId)).toMatchObject([{ clientDatabaseId, nickname: 'Bert' }])
  await soon(() => expect(bert.service.hasNeededPermission(KICK, 30)).toBe(true))
  expect(bert.service.hasNeededPermission(KICK, 31)).toBe(false)
  // Whoever lacks a permission reads which one.
  await expect(setValue(bert.session, { subject, name: KICK, mode: 'value', value: 75 })).rejects.toThrow(
    /\(i_\w+\)$/,
  )

  const context = { clientDatabaseId, channelId: 0 }
  const { permissions } = await fetchCatalogFromServer(ada.session)
  const entries = await getPermissionOverview(ada.session, context)
  const effective = [...getEffectivePermissionRowIndexes(entries, context)].map((index) => entries[index]!)
  const { id } = permissions.find(({ name }) => name === KICK)!
  expect(effective.filter(({ permissionId }) => permissionId === id)).toMatchObject([
    { id1: groupId, value: 30, granted: false },
    { id1: groupId, value: 50, granted: true },
  ])
})
