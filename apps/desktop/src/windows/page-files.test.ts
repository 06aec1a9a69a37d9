import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { answerPageRequest } from './page-files.ts'

const folder = mkdtempSync(join(tmpdir(), 'pages-'))

beforeAll(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  mkdirSync(join(folder, 'dist/assets'), { recursive: true })
  for (const name of ['secret.txt', 'dist/index.html', 'dist/assets/a b.js']) {
    writeFileSync(join(folder, name), name)
  }
})
afterAll(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test.each([
  { address: 'brd-app://desktop/', answer: '200 dist/index.html' },
  { address: 'brd-app://desktop/assets/a%20b.js', answer: '200 dist/assets/a b.js' },
  { address: 'brd-app://desktop/..%2Fsecret.txt', answer: '403 Forbidden' },
  { address: 'brd-app://desktop/missing.js', answer: '500 Error' },
  { address: 'brd-app://elsewhere/index.html', answer: '400 Bad host' },
])('$address answers $answer', async ({ address, answer }) => {
  const response = await answerPageRequest(new URL(address), join(folder, 'dist'))
  expect(`${response.status} ${await response.text()}`).toBe(answer)
})
