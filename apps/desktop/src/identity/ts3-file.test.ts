import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { securityLevelForKey } from '../protocol/identity/security-level.ts'
import {
  formatTeamSpeakIdentityIni,
  parseTeamSpeakIdentityFile,
  parseTeamSpeakIdentityInput,
} from './ts3-file.ts'

const privateKey =
  'MG4DAgeAAgEgAiBg/tS6JVqdMclh63TGNW1owEm4kjth+mzmaWIuYPKftgIgeQP+EAi4vJmkGunpVii8ZPLxsgwtfp9Rd6PClNRGIpkCIQDJr6nYRbp1FmtcIVdnsdaTTlDD2zbomxJ7imIrEg9nIQ=='
const keyOffset = 37
const securityLevel = securityLevelForKey(privateKey, keyOffset)
const ini = formatTeamSpeakIdentityIni('Zoë B', privateKey, keyOffset)
const payload = /"(.*)"/.exec(ini)![1]!

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'identity-file-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

test('the file holds the name twice and the key never in the clear', () => {
  const lines = ini.split('\n')
  expect(lines).toEqual(['[Identity]', 'id=Zoë B', `identity="${payload}"`, 'nickname=Zoë B'])
  expect(payload).toMatch(new RegExp(`^${keyOffset}V[A-Za-z0-9+/]+=*$`))
  expect(Buffer.from(payload.split('V')[1]!, 'base64').toString()).not.toContain(privateKey.slice(0, 100))
})

test.each([
  { form: 'UTF-8', bytes: Buffer.from(ini) },
  { form: 'UTF-8 with a mark', bytes: Buffer.from(`\uFEFF${ini}`) },
  { form: 'UTF-16, low byte first', bytes: Buffer.from(`\uFEFF${ini}`, 'utf16le') },
  { form: 'UTF-16, high byte first', bytes: Buffer.from(`\uFEFF${ini}`, 'utf16le').swap16() },
])('a file in $form gives back the same identity', async ({ bytes }) => {
  const path = join(folder, 'identity.ini')
  writeFileSync(path, bytes)
  expect(await parseTeamSpeakIdentityFile(path)).toEqual({
    privateKey,
    keyOffset,
    securityLevel,
    source: 'file',
  })
})

test('a file that is far too large for an identity is not even read', async () => {
  const path = join(folder, 'film.mp4')
  writeFileSync(path, Buffer.alloc(65 * 1024))
  await expect(parseTeamSpeakIdentityFile(path)).rejects.toThrow('zu groß für eine Identität')
})

/** As older programs hid a key: each byte by its place and the sum of those before it. */
function obfuscateByPlace(plain: Buffer): string {
  let sum = 0
  const hidden = plain.map((byte, index) => {
    const result = byte ^ ((index & 0xff) | sum)
    sum = (sum + byte) & 0xff
    return result
  })
  return Buffer.from(hidden).toString('base64')
}

test.each([
  { input: 'the identity line alone', raw: payload, source: 'base64' },
  { input: 'a payload broken into lines', raw: ini.replace(/V.{30}/, '$&\r\n  '), source: 'ini' },
  {
    input: 'a file without quotes around the key',
    raw: `[Identity]\r\nid=x\r\nidentity = ${payload}\r\nnickname="x"\r\n`,
    source: 'ini',
  },
  { input: 'a key text of older programs', raw: `${keyOffset}V${obfuscateByPlace(Buffer.from(privateKey))}` },
  {
    input: 'key bytes of older programs',
    raw: `${keyOffset}V${obfuscateByPlace(Buffer.from(privateKey, 'base64'))}`,
  },
  { input: 'a bare key', raw: ` ${privateKey}\n`, offset: 0 },
  { input: 'a bare key encoded twice', raw: Buffer.from(privateKey).toString('base64'), offset: 0 },
])('$input reads as the identity', ({ raw, source = 'base64', offset = keyOffset }) => {
  expect(parseTeamSpeakIdentityInput(raw)).toMatchObject({ privateKey, source, keyOffset: offset })
})

test.each([
  {
    input: 'an offset of 20 digits',
    raw: `${'9'.repeat(20)}V${payload}`,
    message: 'Identitäts-Offset ist ungültig',
  },
  { input: 'nothing', raw: '', message: 'SEQUENCE erwartet' },
  { input: 'an empty identity line', raw: '[Identity]\nidentity=""', message: 'SEQUENCE erwartet' },
  { input: 'a payload cut off early', raw: payload.slice(0, 20), message: 'SEQUENCE erwartet' },
  { input: 'a payload cut off late', raw: payload.slice(0, -60), message: 'SEQUENCE erwartet' },
  { input: 'something else entirely', raw: '<html>"identity"</html>', message: 'SEQUENCE erwartet' },
])('$input is refused', ({ raw, message }) => {
  expect(() => parseTeamSpeakIdentityInput(raw)).toThrow(message)
})
