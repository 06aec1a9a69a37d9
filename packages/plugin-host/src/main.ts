import { flushCompileCache } from 'node:module'
import { Socket } from 'node:net'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { connectPipe } from '@brondal/threads/pipe.ts'
import { createContext } from './context.ts'
import { errorPlace } from './error-place.ts'
import { closeFence } from './fence.ts'
import { NEEDS_MORE, type PluginProcess, PROGRAM_PIPE, type Program } from './messages.ts'
import type { PluginModule } from './plugin-context.ts'

// One plugin runs here, in a process of its own. It ends with the program.
const pipe = new Socket({ fd: PROGRAM_PIPE, readable: true, writable: true })
pipe.on('close', () => process.exit())

let plugin: PluginModule
let inside: ReturnType<typeof createContext>

const program = connectPipe<Program>(pipe, {
  async load(loaded) {
    inside = createContext(loaded, program)
    const { log } = inside.context
    // The plugin goes on, as the program itself does after a fault.
    process.on('uncaughtException', (error) => log.error(error))
    Object.assign(console, { log: log.info, ...log })

    const address = pathToFileURL(join(loaded.pluginPath, loaded.entry)).href
    const module = await import(address).catch(explain)
    plugin = module.default?.activate ? module.default : module
    flushCompileCache()
    return { activate: isFunction(plugin.activate), openUi: isFunction(plugin.openUi) }
  },
  async activate() {
    await Promise.try(() => plugin.activate(inside.context)).catch(explain)
  },
  async deactivate() {
    await plugin.deactivate?.()
  },
  async openUi() {
    await plugin.openUi?.()
  },
  async answer() {},
  happened: (name, event) => inside.happened(name, event),
} satisfies PluginProcess)

closeFence(program.tell.refused)

/** Node tells developers which of its options are missing. People read what it means, and where any other fault is. */
async function explain(error: unknown): Promise<never> {
  const { code, message = error } = Object(error)
  const isMissingModule = code === 'ERR_UNKNOWN_BUILTIN_MODULE'
  // This module is not even there, and Node tells nobody that it was refused.
  if (isMissingModule) program.tell.refused('process', message.split(' ').at(-1)!)
  if (isMissingModule || code === 'ERR_ACCESS_DENIED')
    throw Object.assign(error as Error, { key: NEEDS_MORE })
  const place = await errorPlace(error, inside.context.pluginPath)
  throw place ? Object.assign(new Error(`${message} (${place})`), { stack: Object(error).stack }) : error
}

const isFunction = (value: unknown) => typeof value === 'function'
