/*
 * Reads a log of many lines back through the preview, piece by piece from the end, and checks that
 * the pieces join to the very same file. Lines of changing length with two-byte letters would show
 * a cut in the wrong place.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { Application } from '../../application/application.ts'
import { logPreviewOf } from './preview.ts'

test('a long log is read from its end, and nothing of it is missing', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'preview-'))
  onTestFinished(() => rm(folder, { recursive: true, force: true }))
  const path = join(folder, 'client-1.log')
  await writeFile(
    path,
    Array.from({ length: 12_000 }, (_, line) => `${line} ${'ä'.repeat(line % 40)}\n`).join(''),
  )
  // Collected instead of run, so the test itself can play the end of the application.
  const ends: (() => Promise<unknown>)[] = []
  const application = { atEnd: (end) => ends.push(end) } as Partial<Application> as Application
  const preview = logPreviewOf(application)
  const logs = { paths: [path], remove: () => rm(folder, { recursive: true }) }

  const { id, files } = await preview.show(logs)
  let { start, content } = files[0]!
  while (start > 0) {
    // The start of what is known already marks where the earlier piece ends.
    const earlier = await preview.earlier(id, 'client-1.log', start)
    expect(earlier.content).toMatch(/\n$/)
    content = earlier.content + content
    start = earlier.start
  }
  expect(content).toBe(await readFile(path, 'utf8'))
  await expect(preview.earlier('x', 'client-1.log', 9)).rejects.toThrow()
  await expect(preview.earlier(id, '../secret', 9)).rejects.toThrow()

  // The preview has to remove the logs by then.
  for (const end of ends) await end()
  await expect(readFile(path)).rejects.toThrow()
})
