import { randomUUID } from 'node:crypto'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import type { IdentityInfo } from '@brondal/shared/identity/records.ts'
import { keptForApplication } from '../application/kept.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { findKeyOffset } from '../protocol/identity/level-search.ts'
import { securityLevelForKey } from '../protocol/identity/security-level.ts'
import {
  deriveUniqueId,
  encodeTsPrivateKey,
  parseTomCryptPrivateKey,
} from '../protocol/identity/tomcrypt-key.ts'
import { generateTsIdentity, type StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { quarantineCorruptJson, readJsonFile } from '../settings/json-store.ts'
import { withOwnIds } from '../settings/own-ids.ts'
import { saveJson } from '../settings/save-json.ts'
import { searchKeyOffset } from './level-search-thread.ts'
import { formatTeamSpeakIdentityIni, parseTeamSpeakIdentityFile } from './ts3-file.ts'

const NEW_IDENTITY_LEVEL = 8
const HIGHEST_SEARCHED_LEVEL = 32
const SEARCH_LIMIT_MS = 120_000
/** An offset that got lost is searched at start, so only up to a level that takes no time. */
const HIGHEST_RECOVERED_LEVEL = 12
const LAST_RECOVERED_OFFSET = 10_000_000

type PublicIdentity = IdentityInfo & Omit<StoredIdentity, 'privateKey'>

type IdentitiesFile = { identities: StoredIdentity[]; activeIdentityId: string | null }

export const identitiesOf = keptForApplication(({ settingsFolder }) => new IdentityService(settingsFolder))

/**
 * The identities that people connect with. There is always at least one, and one of them is active. A change counts at
 * once, and its promise resolves when it is kept.
 */
export class IdentityService {
  /** People had others, which nobody can read any more. */
  isReplaced = false
  readonly #path: string
  #identities: StoredIdentity[] = []
  #activeIdentityId: string | null = null

  constructor(settingsFolder: string) {
    this.#path = join(settingsFolder, 'identities_v2.json')
    this.load()
  }

  /** With their private keys: for the main process only. */
  list(): StoredIdentity[] {
    return this.#identities
  }

  listPublic(): PublicIdentity[] {
    return this.#identities.map(toPublicIdentity)
  }

  getActive(): StoredIdentity {
    const active = this.#identities.find(({ id }) => id === this.#activeIdentityId)
    return active ?? this.#identities.find(({ isDefault }) => isDefault) ?? this.#identities[0]!
  }

  get(id: string): StoredIdentity {
    const identity = this.#identities.find((each) => each.id === id)
    // People may have chosen an account that is not the one that is logged in.
    if (!identity) throw new Failure(id.startsWith('forum-') ? 'forum.missing' : 'identity.notFound')
    return identity
  }

  async setActive(id: string): Promise<StoredIdentity> {
    const identity = this.get(id)
    if (this.#activeIdentityId === id && identity.isDefault) return identity
    this.#activeIdentityId = id
    for (const each of this.#identities) each.isDefault = each === identity
    await this.save()
    return identity
  }

  createIdentity(name: string): Promise<StoredIdentity> {
    return this.#add(newIdentity(name.trim() || t('identity.newName')))
  }

  /** Raises the identity's security level to what a server demands. That can take two minutes. */
  async improveSecurityLevel(id: string, targetLevel: number): Promise<StoredIdentity> {
    const identity = this.get(id)
    if (levelOf(identity) >= targetLevel) return identity
    if (targetLevel > HIGHEST_SEARCHED_LEVEL) {
      throw new Failure('identity.levelTooHigh', { level: targetLevel })
    }
    const { publicKeyBase64 } = parseTomCryptPrivateKey(identity.privateKey)
    const keyOffset = await searchKeyOffset(publicKeyBase64, targetLevel, SEARCH_LIMIT_MS)
    if (keyOffset === undefined) throw new Failure('identity.levelNotReached', { level: targetLevel })
    // Another server may have demanded more meanwhile.
    if (levelOf(identity) >= targetLevel) return identity
    identity.keyOffset = keyOffset
    identity.securityLevel = levelOf(identity)
    // The server wants the level now. A full disk only means that it is searched again after the next start.
    await this.save().catch(() => {})
    return identity
  }

  async deleteIdentity(id: string): Promise<void> {
    if (this.#identities.length <= 1) throw new Failure('identity.lastOne')
    this.#identities = this.#identities.filter((identity) => identity.id !== id)
    if (this.#activeIdentityId === id) {
      const next = this.#identities[0]!
      next.isDefault = true
      this.#activeIdentityId = next.id
    }
    await this.save()
  }

  async renameIdentity(id: string, name: string): Promise<StoredIdentity> {
    const identity = this.get(id)
    identity.name = name.trim() || identity.name
    await this.save()
    return identity
  }

  async importFromFile(path: string, name = ''): Promise<StoredIdentity> {
    const { privateKey, securityLevel, keyOffset } = await parseTeamSpeakIdentityFile(path)
    return this.#add({
      id: randomUUID(),
      name: name.trim() || `Import ${path.split(/[/\\]/).at(-1)}`,
      privateKey,
      securityLevel,
      keyOffset,
      uniqueId: deriveUniqueId(privateKey),
    })
  }

  async exportToFile(id: string, path: string): Promise<void> {
    const { name, privateKey, keyOffset } = this.get(id)
    if (keyOffset === undefined) {
      throw new Failure('identity.noOffset')
    }
    // Whoever reads the file can be this identity.
    await writeFile(path, formatTeamSpeakIdentityIni(name, privateKey, keyOffset), { mode: 0o600 })
  }

  load(): void {
    const file = readJsonFile(this.#path, holdsIdentities)
    if (file.ok && holdsIdentities(file.data)) {
      const { identities, activeIdentityId } = file.data
      this.#identities = withOwnIds(identities.filter(isObject)).map(upToDate)
      const marked = activeIdentityId ?? this.#identities.find(({ isDefault }) => isDefault)?.id
      const active = this.#identities.find(({ id }) => id === marked) ?? this.#identities[0]!
      this.#activeIdentityId = active.id
    } else {
      this.isReplaced = file.ok || !file.missing
      if (this.isReplaced) quarantineCorruptJson(this.#path)
      const identity = createDefaultIdentity()
      this.#identities = [identity]
      this.#activeIdentityId = identity.id
    }
    // Where that fails, the identities are there all the same, and the next change tries again.
    if (!file.ok || !isDeepStrictEqual(file.data, this.#content())) void this.save()
  }

  save(): Promise<void> {
    return saveJson(this.#path, this.#content(), { pretty: true })
  }

  #content(): IdentitiesFile {
    return { identities: this.#identities, activeIdentityId: this.#activeIdentityId }
  }

  async #add(identity: StoredIdentity): Promise<StoredIdentity> {
    this.#identities.push(identity)
    await this.save()
    return identity
  }
}

/** What the pages may know. */
export function toPublicIdentity({ privateKey, ...identity }: StoredIdentity): PublicIdentity {
  return { ...identity, hasPrivateKey: Boolean(privateKey) }
}

function createDefaultIdentity(): StoredIdentity {
  return { ...newIdentity(t('identity.defaultName')), isDefault: true }
}

function newIdentity(name: string): StoredIdentity {
  const identity = generateTsIdentity(NEW_IDENTITY_LEVEL)
  const privateKey = encodeTsPrivateKey(identity.privateKey)
  return {
    id: randomUUID(),
    name,
    privateKey,
    securityLevel: identity.securityLevel(),
    keyOffset: Number(identity.offset),
    uniqueId: deriveUniqueId(privateKey),
  }
}

function holdsIdentities(data: unknown): data is IdentitiesFile {
  return (
    isObject(data) && 'identities' in data && Array.isArray(data.identities) && data.identities.some(isObject)
  )
}

const isObject = (value: unknown) => typeof value === 'object' && value !== null

/** A stored entry as this version keeps it. One whose key cannot be read stays as it is. */
function upToDate(stored: StoredIdentity): StoredIdentity {
  const hasOffset = Number.isSafeInteger(stored.keyOffset) && stored.keyOffset! >= 0
  if (!hasOffset && stored.id === 'default-test') return createDefaultIdentity()
  try {
    const keyOffset = hasOffset ? stored.keyOffset : recoverKeyOffset(stored)
    if (keyOffset === undefined) return stored
    return {
      ...stored,
      securityLevel: securityLevelForKey(stored.privateKey, keyOffset),
      keyOffset,
      uniqueId: (hasOffset && stored.uniqueId) || deriveUniqueId(stored.privateKey),
    }
  } catch {
    return stored
  }
}

/** Nobody lets an identity in that has no offset. */
function levelOf({ privateKey, keyOffset }: StoredIdentity): number {
  return keyOffset === undefined ? 0 : securityLevelForKey(privateKey, keyOffset)
}

function recoverKeyOffset({ privateKey, securityLevel }: StoredIdentity): number | undefined {
  const level = Math.min(
    Math.max(securityLevel || NEW_IDENTITY_LEVEL, NEW_IDENTITY_LEVEL),
    HIGHEST_RECOVERED_LEVEL,
  )
  return findKeyOffset(parseTomCryptPrivateKey(privateKey).publicKeyBase64, level, LAST_RECOVERED_OFFSET)
}
