import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { Language, type Node, Parser } from 'web-tree-sitter'
import { applyScript, copyScript, startElevatedScript } from './scripts.ts'

await Parser.init()
const grammar = fileURLToPath(import.meta.resolve('tree-sitter-powershell/tree-sitter-powershell.wasm'))
const parser = new Parser().setLanguage(await Language.load(grammar))

const path = "C:\\Users\\O'Neil ‘$(exit)’ `\\Brondal 2"
const update = { Destination: path, Log: path, AppExe: path, CopyScript: path, ScriptFolder: path }
const texts = { ElevationDenied: "Don't", UpdateFailed: 'Failed.\n\nLog', UpdateFailedTitle: '„Update“' }

test.each([
  { name: 'copy', script: copyScript({ Source: path, Destination: path, Log: path }) },
  { name: 'apply', script: applyScript({ ...update, ...texts, WaitPid: 7, NeedsElevation: true }) },
  { name: 'setup', script: startElevatedScript(path, ['--updated', `/D=${path}`], path) },
])('PowerShell can read the script "$name", and takes values for nothing but text', ({ script }) => {
  const { rootNode } = parser.parse(script)!
  expect(faults(rootNode)).toEqual([])
  const literals = rootNode.descendantsOfType('verbatim_string_characters').map((node) => node!.text)
  expect(literals).toContain("'C:\\Users\\O''Neil ‘‘$(exit)’’ `\\Brondal 2'")
})

const faults = (node: Node): string[] =>
  node.isError || node.isMissing
    ? [`${node.startPosition.row + 1}: ${node.text.slice(0, 80)}`]
    : node.children.flatMap((child) => faults(child!))
