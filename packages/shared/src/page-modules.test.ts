import { globSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'

vi.mock('zod', () => {
  throw new Error('The pages check no records, and zod would double what they load.')
})

test('the pages can use every rule without loading the record checks', async () => {
  const isRule = (file: string) => !/^(?:records|messages)\b|\.test\.ts$/.test(file)
  const rules = globSync('**/*.ts', { cwd: import.meta.dirname }).filter(isRule)
  expect(rules.length).toBeGreaterThan(0)
  for (const file of rules) await import(join(import.meta.dirname, file))
})
