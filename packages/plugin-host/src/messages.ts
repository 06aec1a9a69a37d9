import type { PluginRefusal } from '@brondal/shared/plugins/records.ts'
import type { LogLevel, PluginIdentity, PluginNews } from './plugin-context.ts'

/** The pipe to the program is open under this number when the process starts. */
export const PROGRAM_PIPE = 3

/** The key of a failure: the plugin cannot do behind its fence what it has to. */
export const NEEDS_MORE = 'plugins.needsMore'

/** What the program asks of the plugin's process. */
export type PluginProcess = {
  /** Runs the plugin's module. Answers which of its functions there are. */
  load(plugin: LoadedPlugin): Promise<{ activate: boolean; openUi: boolean }>
  activate(): Promise<void>
  deactivate(): Promise<void>
  openUi(): Promise<void>
  /** Whoever answers is alive. */
  answer(): Promise<void>
  happened<Name extends keyof PluginNews>(name: Name, event: PluginNews[Name]): void
}
export type LoadedPlugin = PluginIdentity & { entry: string; permissions: string[] }

/**
 * What the plugin's process asks of the program: beside these, everything in `context.connection` and `context.voice`, by
 * names such as "voice.setClientPose".
 */
export type Program = {
  log(level: LogLevel, text: string): void
  /** From now on, or no longer. */
  follow(name: keyof PluginNews, isFollowed: boolean): void
  /** The fence has refused this. */
  refused(kind: PluginRefusal['kind'], resource: string): void
}
