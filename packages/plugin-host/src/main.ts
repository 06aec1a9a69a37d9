import { flushCompileCache } from 'node:module'
import { Socket } from 'node:net'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { connectPipe } from '@brondal/threads/pipe.ts'
import { createContext } from './context.ts'
import { closeFence } from './fence.ts'
import { type PluginProcess, PROGRAM_PIPE, type Program } from './messages.ts'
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
    const module = await import(address).catch(tellOfDatabase)
    plugin = module.default?.activate ? module.default : module
    flushCompileCache()
    return { activate: isFunction(plugin.activate), openUi: isFunction(plugin.openUi) }
  },
  async activate() {
    await plugin.activate(inside.context)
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

/** Behind the fence, the module is not there at all, and Node tells nobody that it was refused. */
function tellOfDatabase(error: Error): never {
  const module = 'node:sqlite'
  if (process.permission && error.message.includes(module)) program.tell.refused('process', module)
  throw error
}

const isFunction = (value: unknown) => typeof value === 'function'
