import { formatWithOptions } from 'node:util'
import type { FarEnd } from '@brondal/threads/calls.ts'
import type { LoadedPlugin, Program } from './messages.ts'
import { createPermissions, PERMISSIONS } from './permissions.ts'
import type { LogLevel, PluginContext, PluginNews } from './plugin-context.ts'
import { openStorage } from './storage.ts'

const LONGEST_LOG = 10_000

/**
 * The context as the plugin has it. It answers at once what needs no program, a missing permission among it, and the
 * program checks everything once more.
 */
export function createContext(plugin: LoadedPlugin, program: FarEnd<Program>) {
  const { id, name, version, pluginPath } = plugin
  const permissions = createPermissions(plugin)
  const followers = {
    onTalkState: new Set(),
    onMuteState: new Set(),
    onConnectionChange: new Set(),
  } as { [Name in keyof PluginNews]: Set<(event: PluginNews[Name]) => void> }

  /** A failure comes back as that of the call, a missing permission included. */
  const asked = (name: string, permission: string) => {
    const ask = (program.ask as Record<string, (...values: unknown[]) => Promise<unknown>>)[name]!
    return async (...values: unknown[]) => {
      permissions.requirePermission(permission)
      try {
        return await ask(...values)
      } catch (error) {
        // Where the program was says nothing to whoever has called it.
        Error.captureStackTrace(Object(error))
        throw error
      }
    }
  }
  const group = (group: 'connection' | 'voice') =>
    Object.fromEntries(
      Object.entries(PERMISSIONS[group]).map(([name, permission]) => [
        name,
        asked(`${group}.${name}`, permission),
      ]),
    )

  const follow =
    <Name extends keyof PluginNews>(news: Name) =>
    (handler: (event: PluginNews[Name]) => void) => {
      permissions.requirePermission(PERMISSIONS.events[news])
      const handlers = followers[news]
      if (handlers.size === 0) program.tell.follow(news, true)
      handlers.add(handler)
      return () => {
        if (handlers.delete(handler) && handlers.size === 0) program.tell.follow(news, false)
      }
    }

  const log =
    (level: LogLevel) =>
    (...things: unknown[]) =>
      program.tell.log(level, formatWithOptions({ depth: 4 }, ...things).slice(0, LONGEST_LOG))

  const context = {
    id,
    name,
    version,
    pluginPath,
    log: { info: log('info'), warn: log('warn'), error: log('error') },
    storage: openStorage(pluginPath),
    ...permissions,
    connection: group('connection'),
    voice: group('voice'),
    events: {
      onTalkState: follow('onTalkState'),
      onMuteState: follow('onMuteState'),
      onConnectionChange: follow('onConnectionChange'),
    },
  } as PluginContext

  return {
    context,
    happened<Name extends keyof PluginNews>(news: Name, event: PluginNews[Name]): void {
      for (const handler of followers[news]) {
        try {
          handler(event)
        } catch (error) {
          context.log.error(error)
        }
      }
    },
  }
}
