import { isSea } from 'node:sea'

export type ScriptCommand = { words: string[]; env: Record<string, string> }

/**
 * What runs a script in a process of its own, and what its environment needs for that. An installed program brings no
 * `node` along: it is one, and takes the options of Node.js from nowhere else, so no link can bring any.
 */
export function scriptCommand(script: string, options: string[] = []): ScriptCommand {
  if (!isSea()) return { words: [process.execPath, ...options, script], env: {} }
  const env = { BRONDAL_RUNS_SCRIPT: '1', ...(options.length > 0 && { NODE_OPTIONS: inOneText(options) }) }
  return { words: [process.execPath, script], env }
}

const inOneText = (options: string[]) =>
  options.map((option) => `"${option.replace(/["\\]/g, '\\$&')}"`).join(' ')
