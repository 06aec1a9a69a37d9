import { readFile, stat } from 'node:fs/promises'
import { Failure } from '../i18n/failure.ts'
import { securityLevelForKey } from '../protocol/identity/security-level.ts'
import { decodeIdentityDer, parseTomCryptPrivateKey } from '../protocol/identity/tomcrypt-key.ts'
import {
  deObfuscateTeamSpeakIdentity,
  deobfuscateLegacyPosSub,
  obfuscateTeamSpeakIdentity,
} from './obfuscation.ts'

/** An identity takes some hundred bytes. People may choose a film in its place. */
const LARGEST_FILE = 64 * 1024

type ImportedIdentity = {
  privateKey: string
  securityLevel: number
  keyOffset: number
  source: 'ini' | 'base64' | 'file'
}

/** The identity file by which other clients take over an identity unchanged. */
export function formatTeamSpeakIdentityIni(name: string, privateKey: string, keyOffset: number): string {
  const payload = `${keyOffset}V${obfuscateTeamSpeakIdentity(privateKey).toString('base64')}`
  return ['[Identity]', `id=${name}`, `identity="${payload}"`, `nickname=${name}`].join('\n')
}

export async function parseTeamSpeakIdentityFile(path: string): Promise<ImportedIdentity> {
  return { ...parseTeamSpeakIdentityInput(await readIdentityFileContent(path)), source: 'file' }
}

/** Reads an identity file's text, its identity line alone, or a bare key. */
export function parseTeamSpeakIdentityInput(raw: string): ImportedIdentity {
  const payload = extractIdentityPayload(raw)
  const parts = splitCounterPayload(payload)
  const keyOffset = Number(parts?.counter ?? 0)
  if (!Number.isSafeInteger(keyOffset)) {
    throw new Failure('identity.offsetTooLarge')
  }
  const privateKey = parts ? decodeObfuscatedPayload(parts.obfuscated) : readableKey(payload)
  return {
    privateKey,
    securityLevel: securityLevelForKey(privateKey, keyOffset),
    keyOffset,
    source: /identity=|\[Identity\]/.test(raw) ? 'ini' : 'base64',
  }
}

function extractIdentityPayload(raw: string): string {
  const text = raw.replace(/^\uFEFF/, '').trim()
  const [, quoted] = /identity\s*=\s*"([^"]*)"/i.exec(text) ?? []
  if (quoted !== undefined) return quoted.trim()

  const identityLine = /^[ \t]*identity\s*=(.*)$/im
  const section = text.slice(Math.max(text.search(/\[Identity\]/i), 0))
  const [, value = text] = identityLine.exec(section) ?? identityLine.exec(text) ?? []
  return value.trim().replace(/^"|"$/g, '')
}

function splitCounterPayload(payload: string): { counter: string; obfuscated: string } | undefined {
  const [, counter, obfuscated] = /^(\d+)V(.+)$/s.exec(payload) ?? []
  return counter && obfuscated ? { counter, obfuscated } : undefined
}

function decodeObfuscatedPayload(obfuscated: string): string {
  try {
    return readableKey(deObfuscateTeamSpeakIdentity(obfuscated))
  } catch {
    const bytes = deobfuscateLegacyPosSub(Buffer.from(obfuscated.replace(/\s/g, ''), 'base64'))
    return readableKey(bytes[0] === 0x30 ? bytes.toString('base64') : bytes.toString())
  }
}

/** Programs write these files in UTF-16 too. */
async function readIdentityFileContent(path: string): Promise<string> {
  if ((await stat(path)).size > LARGEST_FILE) throw new Failure('identity.fileTooLarge')
  const bytes = await readFile(path)
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return bytes.toString('utf16le')
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return bytes.swap16().toString('utf16le')
  return bytes.toString('utf8')
}

/** The key text in the one form that everything else expects, or the reason why it is none. */
function readableKey(text: string): string {
  parseTomCryptPrivateKey(text)
  return decodeIdentityDer(text).toString('base64')
}
