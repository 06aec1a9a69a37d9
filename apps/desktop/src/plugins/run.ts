import { NEEDS_MORE } from '@brondal/plugin-host/messages.ts'
import type { LogLevel, PluginContext, PluginNews } from '@brondal/plugin-host/plugin-context.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { type PluginRefusal, PluginRefusalSchema } from '@brondal/shared/plugins/records.ts'
import { Failure } from '../i18n/failure.ts'
import { createAllowance } from '../protocol/allowance.ts'
import type { StopReason } from './bridge/contract.ts'
import type { Lifecycle } from './context.ts'
import type { PluginRecord } from './plugin-folder.ts'
import { type RunningProcess, startPluginProcess } from './plugin-process.ts'

const ACTIVATES_WITHIN_MS = 30_000
const DEACTIVATES_WITHIN_MS = 5_000
/** Nobody reads a thousand, and each is told to all windows. */
const MOST_REFUSALS = 5
const LONGEST_RESOURCE = 300
const LONGEST_LOG = 10_000

/** One run of a plugin, from the start of its process to its end. */
export type PluginRun = {
  /** Its `activate` has completed. */
  isActive: boolean
  hasOpenUi: boolean
  isStopping: boolean
  refused: readonly PluginRefusal[]
  /** Settles with `activate`. Whoever stops the plugin meanwhile makes it no failure. */
  started: Promise<void>
  openUi(): Promise<void>
  /** Lets it end in order, for a few seconds at most. */
  stop(): Promise<void>
  ended: Promise<PluginEnd>
}

type PluginEnd = {
  reason: StopReason
  /** Why it has ended by itself. */
  error?: unknown
  /** It may have changed something that has to be undone. */
  wasActivated: boolean
}

type Needs = {
  isFenced: boolean
  /** Refuses a plugin that must not run. */
  prepare(): Promise<void>
  createContext(unsubs: (() => void)[], lifecycle: Lifecycle): PluginContext
  /** `isActive`, `hasOpenUi` or `refused` is another by now. */
  changed(): void
}

export function runPlugin(plugin: PluginRecord, needs: Needs): PluginRun {
  const { id, name, version, path: pluginPath, entry, permissions } = plugin
  const lifecycle: Lifecycle = { stopped: false, lateCallLogged: false }
  const unsubs: (() => void)[] = []
  const started = Promise.withResolvers<void>()
  let process: RunningProcess | undefined
  let wasActivated = false
  let stopping: Promise<void> | undefined
  let hasFailedToStop = false

  async function live(): Promise<void> {
    await needs.prepare()
    const context = needs.createContext(unsubs, lifecycle)
    if (stopping) return
    process = startPluginProcess(pluginPath, needs.isFenced, createListener(context, tellPlugin, refuse))
    const { ask } = process.plugin
    try {
      const loading = ask.load({ id, name, version, pluginPath, entry, permissions })
      const has = await within(ACTIVATES_WITHIN_MS, loading)
      if (!has.activate) throw new Error(`Plugin ${id} has no activate()`)
      wasActivated = true
      await within(ACTIVATES_WITHIN_MS, ask.activate())
      change({ isActive: true, hasOpenUi: has.openUi === true })
      started.resolve()
    } catch (error) {
      process.end()
      // What has ended the process says more than that it has gone.
      throw (await process.gone) ?? inWords(error)
    }
    const failure = await process.gone
    if (failure) throw failure
  }

  async function end(error?: unknown): Promise<PluginEnd> {
    lifecycle.stopped = true
    unsubscribe()
    Object.assign(run, { isActive: false })
    if (stopping) return { reason: hasFailedToStop ? 'crashed' : 'stopped', wasActivated }
    return { reason: 'crashed', error, wasActivated }
  }

  async function stop(): Promise<void> {
    run.isStopping = true
    unsubscribe()
    if (process && run.isActive) {
      await within(DEACTIVATES_WITHIN_MS, process.plugin.ask.deactivate()).catch((error) => {
        hasFailedToStop = true
        console.warn(`[plugins] deactivate failed for ${id}`, error)
      })
    }
    process?.end()
    await run.ended
  }

  function unsubscribe(): void {
    for (const unsubscribe of unsubs.splice(0)) unsubscribe()
  }
  function change(changes: Partial<PluginRun>): void {
    Object.assign(run, changes)
    needs.changed()
  }
  function refuse(refusal: PluginRefusal): void {
    const isSame = ({ kind, resource }: PluginRefusal) =>
      kind === refusal.kind && resource === refusal.resource
    if (run.refused.length < MOST_REFUSALS && !run.refused.some(isSame))
      change({ refused: [...run.refused, refusal] })
  }
  const tellPlugin: TellPlugin = (news, event) => process?.plugin.tell.happened(news, event)

  const run: PluginRun = {
    isActive: false,
    hasOpenUi: false,
    isStopping: false,
    refused: [],
    started: started.promise,
    openUi: async () => process?.plugin.ask.openUi(),
    stop() {
      stopping ??= stop()
      return stopping
    },
    ended: live().then(() => end(), end),
  }
  run.ended.then(({ error }) => (error ? started.reject(error) : started.resolve()))
  // Not everybody waits for the start.
  started.promise.catch(() => {})
  return run
}

const inWords = (error: unknown) =>
  errorKey(error) === NEEDS_MORE ? new Failure(NEEDS_MORE, {}, { cause: error }) : error

type TellPlugin = <Name extends keyof PluginNews>(news: Name, event: PluginNews[Name]) => void

/** What the plugin's process can call: it may have been made to call anything, with any values. */
function createListener(
  { connection, voice, log, events }: PluginContext,
  tell: TellPlugin,
  refuse: (refusal: PluginRefusal) => void,
): object {
  const operations = Object.entries({ connection, voice }).flatMap(([group, calls]) =>
    Object.entries(calls).map(([name, run]) => [`${group}.${name}`, run]),
  )
  const followed = new Map<keyof PluginNews, () => void>()
  // The log is there for the whole program.
  const hasRoom = createAllowance(200, 5)
  return {
    ...Object.fromEntries(operations),
    log(level: LogLevel, text: unknown): void {
      if (Object.hasOwn(log, level) && hasRoom()) log[level](String(text).slice(0, LONGEST_LOG))
    },
    follow(news: keyof PluginNews, isFollowed: boolean): void {
      if (!Object.hasOwn(events, news)) return
      followed.get(news)?.()
      followed.delete(news)
      if (isFollowed)
        followed.set(
          news,
          events[news]((event: PluginNews[typeof news]) => tell(news, event)),
        )
    },
    refused(kind: PluginRefusal['kind'], resource: unknown): void {
      if (KINDS.includes(kind)) refuse({ kind, resource: String(resource).slice(0, LONGEST_RESOURCE) })
    },
  }
}

const KINDS = PluginRefusalSchema.shape.kind.options

async function within<Result>(limitMs: number, work: Promise<Result>): Promise<Result> {
  const late = Promise.withResolvers<never>()
  const failure = new Failure('plugins.tooSlow', { seconds: limitMs / 1000 })
  const timer = setTimeout(late.reject, limitMs, failure)
  try {
    return await Promise.race([work, late.promise])
  } finally {
    clearTimeout(timer)
  }
}
