/*
 * Checks where the permission catalog comes from: the server, the memory of the connection or the
 * file of an earlier one. Each test has its own folder, and the sessions opened within a test
 * share the snapshot file there, as successive runs of the app would.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { getCatalog } from './catalog.ts'

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'permissions-'))
})
afterEach(() => rm(folder, { recursive: true }))

function openServer(name: string, answer: () => NotifyRow[] | Error | Promise<NotifyRow[]>) {
  const opened = openServerOperations(answer)
  // The snapshot is kept under a key for the server. Sessions with the same name here share it,
  // others do not.
  opened.model.connectedAddress = name
  const names = async () => {
    const { permissions } = await getCatalog(opened.session, join(folder, 'permission-catalog.json'))
    return permissions.map((permission) => permission.name)
  }
  return { ...opened, names }
}

test('a slow server is edited with its permissions of the last time, and no other server with them', async () => {
  const home = openServer('home', () => [{ permid: '1', permname: 'b_home' }])
  // Two calls at once share one `permissionlist`. Its catalog is also written to the file, from
  // which `again` reads below.
  expect(await Promise.all([home.names(), home.names()])).toEqual([['b_home'], ['b_home']])
  expect(home.lines).toEqual(['permissionlist'])

  const slow = Promise.withResolvers<NotifyRow[]>()
  const again = openServer('home', () => slow.promise)
  const other = openServer('other', () => slow.promise)
  expect(await again.names()).toEqual(['b_home'])
  // This is not awaited yet: the file is about `home`, so `other` has to wait for the list that is
  // resolved on the next line.
  const waiting = other.names()
  slow.resolve([{ permid: '1', permname: 'b_new' }])
  expect(await waiting).toEqual(['b_new'])
  expect(await again.names()).toEqual(['b_new'])
})

test('a refused list is asked for again, and a damaged file is none', async () => {
  // The JSON breaks off in the middle, so loading yields nothing and the server's refusal comes
  // through.
  await writeFile(join(folder, 'permission-catalog.json'), '{"version":1,"server":"home","cat')
  const answer = vi.fn(() => refusal(2568, 'no') as NotifyRow[] | Error)
  const { names } = openServer('home', answer)
  await expect(names()).rejects.toThrow('no')
  answer.mockReturnValue([{ permname: 'b_one' }])
  expect(await names()).toEqual(['b_one'])
})
