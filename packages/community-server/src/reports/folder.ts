import { randomBytes } from 'node:crypto'
import { mkdir, readdir, rename, rm, stat, statfs, writeFile } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { finished } from 'node:stream/promises'
import { createNetworkBudgets } from '@brondal/serving/networks.ts'
import { Refusal } from '../refusal.ts'
import { type FormData, readFormData, SILENCE_MS } from './form-data.ts'

const MEGABYTE = 1024 ** 2
const MOST_BYTES = 2048 * MEGABYTE
/** On a full disk, nobody could log in any more. */
const BYTES_FOR_OTHERS = 64 * MEGABYTE
/** A dump and two logs, as large as the program sends them, and the fields. */
const MOST_REPORT_BYTES = 71 * MEGABYTE
/** So much counts even for a report of a few lines. */
const LEAST_BYTES = MEGABYTE
/** For each address. Four crashes a day with everything, or hundreds of short reports. */
const MEGABYTES_A_DAY = 300

export type ReportFolder = ReturnType<typeof openReportFolder>

export type ReportKind = {
  /** A part of the folder's name. */
  name: string
  /** Throws what is wrong with the fields that have come: once before each file, and at the end. */
  mustBeSound(fields: FormData['fields']): void
  /** Throws what is missing. */
  check(form: FormData): void
}

/** Where reports of strangers are kept, until whoever runs the server has read them. */
export function openReportFolder(communityFolder: string | undefined, log: (text: string) => void) {
  const budgets = createNetworkBudgets(MEGABYTES_A_DAY, MEGABYTES_A_DAY / 86_400)
  const folder = communityFolder && join(communityFolder, 'reports')
  /** How much has arrived of what is on its way, by its place. What is only announced takes no room. */
  const coming = new Map<string, number>()
  let keptBytes = 0
  let mostBytes = MOST_BYTES
  let measuring: Promise<void> | undefined
  const usedBytes = () => coming.values().reduce((sum, arrived) => sum + arrived, keptBytes)

  function mustHaveRoom(bytes: number): void {
    if (usedBytes() + bytes <= mostBytes) return
    const reason = mostBytes < MOST_BYTES ? 'The disk is nearly full' : 'The reports are full'
    log(`[community-server] ${reason}, so no new reports are taken: ${folder}`)
    throw new Refusal('report.full', undefined, 507)
  }

  async function measureKept(folder: string): Promise<void> {
    const names = await readdir(folder)
    const sizes = names.map(async (name) => {
      const place = join(folder, name)
      if (coming.has(place)) return 0
      // The server has ended in the midst of it.
      if (name.startsWith('.coming-')) await rm(place, { recursive: true, force: true })
      return Math.max(LEAST_BYTES, await sizeOf(place))
    })
    keptBytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
    const { blocks, bavail, bsize } = await statfs(folder)
    // Some network disks do not tell their size.
    const freeBytes = blocks ? bavail * bsize : Number.POSITIVE_INFINITY
    mostBytes = Math.min(MOST_BYTES, usedBytes() + freeBytes - BYTES_FOR_OTHERS)
  }

  return {
    /** What is refused is still read to its end: browsers show no answer before. */
    async take(request: IncomingMessage, address: string, kind: ReportKind): Promise<void> {
      try {
        await keep(request, address, kind)
      } catch (error) {
        if (!request.destroyed) await discard(request)
        throw error
      }
    },
  }

  async function keep(request: IncomingMessage, address: string, kind: ReportKind): Promise<void> {
    if (!folder) throw new Refusal('report.notKept', undefined, 503)
    const bytes = Number(request.headers['content-length'] ?? MOST_REPORT_BYTES)
    if (!(bytes <= MOST_REPORT_BYTES)) throw new Refusal('report.allTooLarge', undefined, 413)
    const budget = budgets(address)
    const tooMany = () => new Refusal('report.tooMany', undefined, 429)
    if (budget.left() < (LEAST_BYTES + bytes) / MEGABYTE) throw tooMany()
    budget.spend(LEAST_BYTES / MEGABYTE)

    const id = randomBytes(4).toString('hex')
    const place = join(folder, `.coming-${id}`)
    let arrived = 0
    coming.set(place, arrived)
    try {
      await mkdir(place, { recursive: true, mode: 0o700 })
      // Once for all who come meanwhile: there may be thousands of files.
      measuring ??= measureKept(folder).finally(() => {
        measuring = undefined
      })
      await measuring
      mustHaveRoom(bytes)
      const form = await readFormData(request, place, {
        mustBeSound: kind.mustBeSound,
        mustFit(more) {
          mustHaveRoom(more)
          if (!budget.spend(more / MEGABYTE)) throw tooMany()
          arrived += more
          coming.set(place, arrived)
        },
      })
      kind.check(form)
      await writeFile(join(place, 'report.txt'), describe(form), { mode: 0o600 })
      const time = new Date().toISOString().slice(0, 19).replace('T', '_').replaceAll(':', '-')
      const kept = join(folder, `${time}-${kind.name}-${id}`)
      await rename(place, kept)
      keptBytes += Math.max(LEAST_BYTES, arrived)
      log(`[community-server] A report has come: ${kept}`)
    } finally {
      coming.delete(place)
      await rm(place, { recursive: true, force: true })
    }
  }
}

async function discard(request: IncomingMessage): Promise<void> {
  request.setTimeout(SILENCE_MS, () => request.destroy())
  await finished(request.resume()).catch(() => {})
}

async function sizeOf(folder: string): Promise<number> {
  const names = await readdir(folder).catch(() => [])
  const sizes = names.map(async (name) => (await stat(join(folder, name)).catch(() => undefined))?.size ?? 0)
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}

const NOT_OF_THE_REPORT = ['csrf_token', 'website', 'action']

/** What strangers write cannot steer the terminal in which somebody reads it. */
function describe({ fields, files }: FormData): string {
  const texts = Object.entries(fields).filter(
    ([name, value]) => value.trim() && !NOT_OF_THE_REPORT.includes(name),
  )
  const names = files.map(({ name, givenName }) => `${name}: ${givenName}`).join('\n')
  return [...texts, ...(names ? [['files', names]] : [])]
    .map(([name, value]) => `${name}\n${value}\n`)
    .join('\n')
    .replace(/\r\n?/g, '\n')
    .replace(/(?!\n|\t)[\p{Cc}\u2028\u2029\u202a-\u202e\u2066-\u2069]/gu, '')
}
