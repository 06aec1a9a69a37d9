/*
 * Downloads from a small HTTP server on this computer, whose answers each test decides. It checks
 * the finished file and its progress, then that each way to fail gives its own key and leaves the
 * folder empty.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { downloadFile } from './download.ts'

test('a download follows the way to its file, and tells how far it is', async () => {
  // Holds back the second half until progress was told. Otherwise both halves could arrive as one
  // piece, and 4 of 8 bytes, or 0.5, would never be seen.
  const halfTold = Promise.withResolvers<void>()
  const { folder, url } = await serve(async ({ url }, response) => {
    if (url !== '/file') return void response.writeHead(302, { location: '/file' }).end()
    response.writeHead(200, { 'content-length': 8 }).write('half')
    await halfTold.promise
    response.end('half')
  })
  const told: number[] = []
  const progress = (fraction: number) => {
    told.push(fraction)
    halfTold.resolve()
  }
  const path = await downloadFile(url, { folder, progress })
  expect(await readFile(path, 'utf8')).toBe('halfhalf')
  // The end may be told twice, by the last piece and by the finished download, so repeats are
  // dropped.
  expect([...new Set(told)]).toEqual([0.5, 1])
})

test.each<{ when: string; answer: RequestListener; refusal: string }>([
  {
    when: 'it leads to a way that others can read along',
    answer: (_, response) => response.writeHead(302, { location: 'http://packs.example/bells.zip' }).end(),
    refusal: 'download.notEncrypted',
  },
  {
    when: 'there is none',
    answer: (_, response) => response.writeHead(404).end(),
    refusal: 'download.failed',
  },
  {
    when: 'it is announced as too large',
    answer: (_, response) => response.writeHead(200, { 'content-length': 11 }).end('x'.repeat(11)),
    refusal: 'download.tooLarge',
  },
  {
    when: 'it becomes too large',
    // No length is announced here, so only counting the pieces as they come can find 11 bytes to
    // be more than 10.
    answer: (_, response) => response.write('x'.repeat(11)),
    refusal: 'download.tooLarge',
  },
  {
    when: 'the server goes away meanwhile',
    answer(_, response) {
      response.writeHead(200, { 'content-length': 8 }).write('half')
      // The delay gives the first half time to arrive, so that the connection breaks in the middle
      // of the file.
      setTimeout(() => response.destroy(), 50)
    },
    refusal: 'community.unreachable',
  },
])('a download ends in words and leaves nothing behind when $when', async ({ answer, refusal }) => {
  const { folder, url } = await serve(answer)
  await expect(downloadFile(url, { folder, mostBytes: 10 })).rejects.toMatchObject({ key: refusal })
  expect(await readdir(folder)).toEqual([])
})

async function serve(answer: RequestListener) {
  const folder = await mkdtemp(join(tmpdir(), 'download-'))
  const server = createServer(answer)
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(async () => {
    // Some answers never end, and close() alone would leave their connections open.
    server.closeAllConnections()
    server.close()
    await rm(folder, { recursive: true })
  })
  return { folder, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` }
}
