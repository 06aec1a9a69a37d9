/*
 * Guards what the pages load. One test imports the rule modules while zod throws on loading, the
 * other searches the page sources for imports that would bring in the schemas.
 */
import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'

vi.mock('zod', () => {
  throw new Error('The pages check no records, and zod would double what they load.')
})

test('the pages can use every rule without loading the record checks', async () => {
  const isRule = (file: string) => !/^messages\b|\b(?:records|messages|test)\.ts$/.test(file)
  const rules = globSync('**/*.ts', { cwd: import.meta.dirname }).filter(isRule)
  // Without this, a search that finds no files would let the test pass.
  expect(rules.length).toBeGreaterThan(0)
  for (const file of rules) await import(join(import.meta.dirname, file))
})

test('the pages take only types from the records and messages', () => {
  const pages = join(import.meta.dirname, '../../../apps/web-ui/src')
  const drawn = globSync('**/*.{ts,tsx}', { cwd: pages }).filter((file) => !/\btest(?:ing)?\b/.test(file))
  expect(drawn.length).toBeGreaterThan(0)
  // Matches a brace right after 'import', even over several lines. An 'import type {' is gone at
  // run time and passes.
  const loadsChecks = /^import \{[^}]*\} from '@brondal\/shared\/\S*\b(?:records|messages)\b/m
  expect(drawn.filter((file) => loadsChecks.test(readFileSync(join(pages, file), 'utf8')))).toEqual([])
})
