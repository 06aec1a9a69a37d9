import { createHash, createPublicKey, generateKeyPairSync } from 'node:crypto'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startCommunityServer } from '@brondal/community-server/server.ts'
import { listOffers, type Offer } from '@brondal/community-server/updates/offers.ts'
import { expect, onTestFinished, test } from 'vitest'
import { toVersion } from '../../apps/desktop/src/application/version.ts'
import { isSignedBy } from '../../apps/desktop/src/updates/maker-signature.ts'
import { clientIn, stampClient } from './client.ts'
import { offerUpdate } from './offer.ts'
import { newStamp, nextVersion } from './stamp.ts'

test('a package is offered with what proves its maker, and comes as it was packed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'offer-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const updatesFolder = join(folder, 'updates')
  const server = await startCommunityServer({ updatesFolder })
  onTestFinished(() => server.close())
  const ask = (query: string) => fetch(`${server.url}/brd2/api.php?${query}`)
  const listed = async () => (await ask('type=update-info')).json()

  const stamp = newStamp('2.0.1-3', 'beta')
  const client = join(folder, 'client')
  mkdirSync(join(clientIn(client), 'resources'), { recursive: true })
  writeFileSync(join(clientIn(client), 'large'), Buffer.alloc(5_000_000, 'more than one piece'))
  await stampClient(client, stamp)
  const makerKey = generateKeyPairSync('ed25519').privateKey
  // Clients of this server would never find back to it from a package that was made for another one, or for none.
  for (const communityUrl of ['', 'https://elsewhere.example', server.url]) {
    expect(await listed()).toEqual({ success: true })
    await offerUpdate(client, updatesFolder, { makerKey, communityUrl })
  }

  const { success, beta, ...others } = (await listed()) as { success: boolean; beta: Offer[] }
  expect([success, beta.length, others]).toEqual([true, 1, {}])
  const [offer] = beta as [Offer]
  const version = toVersion(offer.version)
  expect(version).toEqual(toVersion(stamp.clientVersion))
  const isFrom = (key: typeof makerKey, claimed = version) =>
    isSignedBy(createPublicKey(key), { ...offer, version: claimed }, offer.signature)
  expect(isFrom(makerKey)).toBe(true)
  expect(isFrom(generateKeyPairSync('ed25519').privateKey)).toBe(false)
  // An old package cannot be given out as a new one.
  expect(isFrom(makerKey, toVersion({ major: 2, minor: 0, patch: 2 }))).toBe(false)

  const query = `type=update-download&platform=${process.platform}&arch=${process.arch}&version=2.0.1-3`
  const sent = await ask(`${query}&channel=beta`)
  const bytes = Buffer.from(await sent.arrayBuffer())
  expect(Number(sent.headers.get('content-length'))).toBe(bytes.length)
  expect(createHash('sha256').update(bytes).digest('hex')).toBe(offer.sha256)
  for (const unknown of [`${query}&channel=release`, 'type=constructor', ''])
    expect((await ask(unknown)).status).toBe(404)
})

test('the newest packages stay, whatever the clock was when they were made', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'offer-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const [client, updates] = [join(folder, 'client'), join(folder, 'updates')]
  const makerKey = generateKeyPairSync('ed25519').privateKey
  mkdirSync(join(clientIn(client), 'resources'), { recursive: true })
  for (const [version, year] of Object.entries({
    '2.0.1': 2050,
    '2.0.1-1': 2060,
    '2.0.1-2': 2030,
    '2.0.1-10': 2031,
  })) {
    const stamp = newStamp(version)
    stamp.clientVersion.timestamp = Date.UTC(year)
    await stampClient(client, stamp)
    await offerUpdate(client, updates, { makerKey, communityUrl: 'https://community.example', level: 1 })
  }
  const offers = await listOffers(updates, 'https://community.example')
  expect(offers.map(({ version }) => version.build).sort()).toEqual([10, 2])
})

test.each([
  { sources: '2.0.0', last: '', next: '2.0.0' },
  { sources: '2.0.0', last: '2.0.0', next: '2.0.0-1' },
  { sources: '2.0.0', last: '2.1.0-9', next: '2.1.0-10' },
  { sources: '2.1.0', last: '2.0.9-9', next: '2.1.0' },
])('after $last, sources of $sources are packed as $next', ({ sources, last, next }) => {
  expect(nextVersion(sources, last)).toBe(next)
})

test.each(['2', '2.0', 'v2.0.1', '2.0.1-', '2.0.1-beta'])('"%s" is no version', (version) => {
  expect(() => newStamp(version)).toThrow('is no version')
})
