import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const ROOT = join(import.meta.dirname, '../../../..')
const read = (path: string) => readFileSync(join(ROOT, path), 'utf8')

const template = read('resources/themes/_user_template/theme.css')
const tokens = read('apps/web-ui/src/theme/tokens.css')
const stylesheets = globSync('{apps/web-ui/src,packages/shell/src/page}/**/*.css', { cwd: ROOT })
  .filter((path) => !path.endsWith('tokens.css'))
  .map(read)
  .join('\n')

const variables = (css: string) =>
  new Map(
    Array.from(css.matchAll(/^ {2}(--[\w-]+): ([^;]+);/gm), ([, name = '', value = '']) => [name, value]),
  )
const usedBy = (css: string) => Array.from(css.matchAll(/var\((--[\w-]+)/g), ([, name = '']) => name)
const darkOf = (value: string) => /^light-dark\((?:[^,()]|\([^()]*\))+, (.+)\)$/.exec(value)?.[1] ?? value

const promised = variables(template.slice(0, template.indexOf('\n}')))
const ours = variables(tokens)

test('the template for themes has the colours of the program', () => {
  expect(promised.size).toBe(107)
  const dark = [...promised.keys()].map((name) => [name, darkOf(ours.get(name) ?? 'missing in tokens.css')])
  expect(Object.fromEntries(promised)).toEqual(Object.fromEntries(dark))
})

test('each variable and class that themes may set changes something', () => {
  const seen = new Set(usedBy(stylesheets))
  for (const name of seen) for (const behind of usedBy(ours.get(name) ?? '')) seen.add(behind)
  expect([...promised.keys()].filter((name) => !seen.has(name))).toEqual([])

  const classes = template.match(/^\..* \{$/gm)?.flatMap((selector) => selector.match(/\.[\w-]+/g) ?? [])
  expect(classes?.filter((name) => !stylesheets.includes(name))).toEqual([])
})
