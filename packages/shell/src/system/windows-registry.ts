import { spawnSync } from 'node:child_process'

/**
 * Whether one of the key's values is exactly this text. The tool searches for it: what it prints has lost every
 * letter that the console's code page lacks, and paths are full of people's names.
 */
export function isInRegistry(key: string, text: string): boolean {
  return reg('query', key, '/f', text, '/d', '/e')
}

/** Without a name it is the key's own value. */
export function writeRegistry(key: string, name: string | undefined, text: string): boolean {
  return reg('add', key, ...(name === undefined ? ['/ve'] : ['/v', name]), '/t', 'REG_SZ', '/d', text, '/f')
}

export function removeFromRegistry(key: string, name: string): boolean {
  return reg('delete', key, '/v', name, '/f')
}

/** A command as the registry keeps it, quoted by the rules by which programs on Windows part their arguments. */
export function windowsCommand(command: string[]): string {
  return command.map(quoted).join(' ')
}

/** Backslashes count double before a quote. */
function quoted(argument: string): string {
  const inQuotes = argument.replace(/\\+|"/g, (part, at: number) => {
    if (part === '"') return '\\"'
    const next = argument[at + part.length] ?? '"'
    return next === '"' ? part + part : part
  })
  return `"${inQuotes}"`
}

function reg(...args: string[]): boolean {
  return spawnSync('reg.exe', args, { windowsHide: true }).status === 0
}
