import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { findKeyOffset } from '../protocol/identity/level-search.ts'
import { computeSecurityLevel } from '../protocol/identity/security-level.ts'
import { deriveUniqueId, encodeTsPrivateKey } from '../protocol/identity/tomcrypt-key.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { generateTsIdentity } from '../protocol/identity/ts-identity.ts'
import { allSaved } from '../settings/save-json.ts'
import { IdentityService } from './identity-service.ts'

let folder: string
let path: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'identities-'))
  path = join(folder, 'identities_v2.json')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(async () => {
  await allSaved()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

const stored = () => JSON.parse(readFileSync(path, 'utf8'))
const store = (identities: unknown, activeIdentityId: string | null = null, to = path) =>
  writeFileSync(to, JSON.stringify({ identities, activeIdentityId }))

const key = generateTsIdentity(0)
const publicKeyText = key.publicKeyBase64()
const privateKey = encodeTsPrivateKey(key.privateKey)
const entry = (id: string, more: Partial<StoredIdentity> = {}): StoredIdentity => ({
  id,
  name: id,
  privateKey,
  securityLevel: 0,
  keyOffset: 0,
  uniqueId: deriveUniqueId(privateKey),
  ...more,
})

test('a first start makes one identity, which the next start finds again', async () => {
  const [identity, ...others] = new IdentityService(folder).list()
  await allSaved()
  expect(others).toEqual([])
  expect(identity).toMatchObject({ name: 'Standard Identität', isDefault: true })
  expect(identity!.securityLevel).toBeGreaterThanOrEqual(8)
  expect(stored()).toEqual({ identities: [identity], activeIdentityId: identity!.id })
  const { mtimeMs } = statSync(path)
  expect(new IdentityService(folder).getActive()).toEqual(identity)
  await allSaved()
  expect(statSync(path).mtimeMs).toBe(mtimeMs)
  expect(readdirSync(folder).sort()).toEqual(['identities_v2.json', 'identities_v2.json.bak'])
})

test.each(['', '{"identities":[', 'null', '[]', '{"identities":[]}', '{"identities":[null]}'])(
  'a file with "%s" is set aside for a new identity, or for the backup that still has some',
  async (text) => {
    writeFileSync(path, text)
    const fresh = new IdentityService(folder)
    expect(fresh.getActive().name).toBe('Standard Identität')
    expect(fresh.isReplaced).toBe(true)
    await allSaved()
    expect(new IdentityService(folder).isReplaced).toBe(false)
    expect(readdirSync(folder).filter((name) => name.includes('.corrupt.'))).toHaveLength(1)

    store([entry('mine')], null, `${path}.bak`)
    writeFileSync(path, text)
    expect(new IdentityService(folder).getActive().name).toBe('mine')
    expect(stored().identities).toHaveLength(1)
  },
)

test('entries of older files are brought up to date', async () => {
  const { keyOffset: _, ...old } = entry('old', { securityLevel: 10, uniqueId: 'outdated' })
  store([
    old,
    { ...old, id: 'high', securityLevel: 20 },
    { ...old, id: 'default-test' },
    { ...old, id: 'broken', privateKey: 'broken' },
    { ...old, id: 'empty', privateKey: '' },
    entry('current', { keyOffset: 37, securityLevel: 99, uniqueId: 'kept' }),
  ])
  const service = new IdentityService(folder)
  const [migrated, high, replaced, broken, empty, current] = service.list()
  const smallest = findKeyOffset(publicKeyText, 10)!
  expect(migrated).toEqual(
    entry('old', { keyOffset: smallest, securityLevel: computeSecurityLevel(publicKeyText, smallest) }),
  )
  expect(high!.keyOffset).toBe(findKeyOffset(publicKeyText, 12))
  expect(replaced).toMatchObject({ name: 'Standard Identität' })
  expect(replaced!.privateKey).not.toBe(privateKey)
  expect(broken).toEqual({ ...old, id: 'broken', privateKey: 'broken' })
  expect(current).toMatchObject({ securityLevel: computeSecurityLevel(publicKeyText, 37), uniqueId: 'kept' })
  expect(service.listPublic().map(({ hasPrivateKey }) => hasPrivateKey)).toEqual([
    true,
    true,
    true,
    true,
    false,
    true,
  ])
  expect(JSON.stringify(service.listPublic())).not.toContain('privateKey":"')
  await expect(service.exportToFile(broken!.id, join(folder, 'x.ini'))).rejects.toThrow(
    'keinen gültigen Key-Offset',
  )
  expect(empty!.keyOffset).toBeUndefined()
})

test.each([
  { activeId: 'b', active: 'b' },
  { activeId: null, active: 'c' },
  { activeId: 'gone', active: 'a' },
])('with $activeId stored as active, $active is', ({ activeId, active }) => {
  store([entry('a'), entry('b'), entry('c', { isDefault: true })], activeId)
  expect(new IdentityService(folder).getActive().id).toBe(active)
})

test('two identities with one id are two, and deleting one leaves the other', async () => {
  store([entry('a', { name: 'mine' }), entry('a', { name: 'hers' }), entry('', { name: 'nobody' })], 'a')
  const service = new IdentityService(folder)
  const ids = service.list().map(({ id }) => id)
  expect([new Set(ids).size, ids[0], service.getActive().name]).toEqual([3, 'a', 'mine'])

  await service.deleteIdentity('a')
  const next = new IdentityService(folder).list()
  expect(next.map(({ id, name }) => [id, name])).toEqual([
    [ids[1], 'hers'],
    [ids[2], 'nobody'],
  ])
})

test('people make, choose, rename and delete identities', async () => {
  store([entry('a', { isDefault: true })])
  const service = new IdentityService(folder)
  await expect(service.deleteIdentity('a')).rejects.toThrow('Mindestens eine Identität muss erhalten bleiben')
  const created = await service.createIdentity('  ')
  expect(created.name).toBe('Neue Identität')
  expect(service.getActive().id).toBe('a')

  await service.setActive(created.id)
  expect(service.list().map(({ isDefault }) => isDefault)).toEqual([false, true])
  expect((await service.renameIdentity(created.id, ' Zoë ')).name).toBe('Zoë')
  expect((await service.renameIdentity(created.id, '   ')).name).toBe('Zoë')
  await expect(service.setActive('gone')).rejects.toThrow('Identität nicht gefunden')
  await service.deleteIdentity(created.id)
  expect(service.getActive()).toMatchObject({ id: 'a', isDefault: true })
  expect(stored()).toEqual({ identities: service.list(), activeIdentityId: 'a' })
})

test('an exported identity comes back unchanged, under a name of its own', async () => {
  const service = new IdentityService(folder)
  const { id, name, isDefault, ...exported } = service.getActive()
  await service.exportToFile(id, join(folder, 'my.ini'))
  const imported = await service.importFromFile(join(folder, 'my.ini'))
  expect(imported).toMatchObject({ ...exported, name: 'Import my.ini' })
  expect(imported.id).not.toBe(id)

  writeFileSync(join(folder, 'broken.ini'), '[Identity]\nidentity="5Vbroken"')
  await expect(service.importFromFile(join(folder, 'broken.ini'))).rejects.toThrow()
  expect(service.list()).toHaveLength(2)
})

test('a level is raised to the smallest offset that reaches it', async () => {
  const level = 17
  const smallest = findKeyOffset(publicKeyText, level)!
  store([entry('a', { keyOffset: smallest + 1 })])
  const service = new IdentityService(folder)
  await expect(service.improveSecurityLevel('a', 33)).rejects.toThrow(
    'Identitäts-Sicherheitslevel 33 ist zu hoch für die automatische Verbesserung',
  )
  const raising = service.improveSecurityLevel('a', level)
  await service.renameIdentity('a', 'meanwhile')
  expect(await raising).toMatchObject({ name: 'meanwhile', keyOffset: smallest })
  expect(stored().identities).toEqual([await service.improveSecurityLevel('a', level)])
  await expect(service.improveSecurityLevel('gone', 1)).rejects.toThrow('Identität nicht gefunden')
})
