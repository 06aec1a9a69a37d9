import { existsSync, mkdirSync, realpathSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { PluginContext } from '@brondal/plugin-host/plugin-context.ts'
import { pluginDeclaresUi } from '@brondal/shared/plugins/manifest.ts'
import type { PluginListEntry, PluginOpenUiResult, PluginRefusal } from '@brondal/shared/plugins/records.ts'
import { listeners } from '../application/listeners.ts'
import { withoutPin } from '../application/pinned-tab.ts'
import { t } from '../i18n/app-locale.ts'
import { compareNames } from '../i18n/compare-names.ts'
import { errorMessage } from '../protocol/errors.ts'
import { openAllowed } from './allowed.ts'
import type { PluginHostBridge } from './bridge/bridge.ts'
import type { StopReason } from './bridge/contract.ts'
import { createPluginContext, type Lifecycle } from './context.ts'
import { firstMoments } from './first-moments.ts'
import { endCutOffInstalls, installPlugin } from './install.ts'
import {
  assertPluginFolder,
  assertPluginId,
  ensurePluginPackageJson,
  type PluginRecord,
  readPlugins,
  refuseLinksOut,
  refuseMoreThanAllowed,
} from './plugin-folder.ts'
import { type PluginRun, runPlugin } from './run.ts'

/** The plugins in one folder: which there are, which run, and why others don't. Each runs in a process of its own. */
export class PluginHost {
  readonly #folder: string
  readonly #allowed: ReturnType<typeof openAllowed>
  readonly #firstMoments: ReturnType<typeof firstMoments>
  readonly #runs = new Map<string, PluginRun>()
  /** What has ended the last run of a plugin. */
  readonly #problems = new Map<string, { reason: string; refused: readonly PluginRefusal[] }>()
  #plugins = new Map<string, PluginRecord>()
  #bridge?: PluginHostBridge
  /** Nobody installs anything before this is over: it would be taken for a leftover. */
  #cutOffInstallsEnded?: Promise<void>

  /** Something in the list is another by now. */
  readonly onChanged = listeners()
  /** A plugin isn't running although it should. */
  readonly onFailed = listeners<[plugin: PluginRecord, reason: string]>()

  /** `ending` tells that the program ends in order. */
  constructor(folder: string, ending?: AbortSignal) {
    mkdirSync(folder, { recursive: true })
    // Modules are loaded by their real path, and the fence compares names.
    this.#folder = realpathSync(folder)
    this.#allowed = openAllowed(this.#folder)
    this.#firstMoments = firstMoments(this.#folder, ending)
    this.scan()
  }

  setBridge(bridge: PluginHostBridge): void {
    this.#bridge = bridge
  }

  /** Reads anew what lies in the folder. Whatever runs goes on. */
  scan(): void {
    const found = readPlugins(this.#folder).map((plugin) => ({
      ...plugin,
      enabled: false,
      isUnfenced: false,
      ...this.#allowed.of(plugin.path),
    }))
    // Whoever has lost its manifest can still be stopped.
    const running = [...this.#plugins.values()].filter(({ id }) => this.#runs.has(id))
    this.#plugins = new Map([...running, ...found].map((plugin) => [plugin.id, plugin]))
  }

  list(): PluginListEntry[] {
    return [...this.#plugins.values()]
      .map((plugin) => this.#describe(plugin))
      .sort((a, b) => compareNames(a.name, b.name))
  }

  getEnabled(): PluginListEntry[] {
    return this.list().filter(({ enabled }) => enabled)
  }

  /** One after the other: one that fails takes nothing from the next. */
  async startEnabled(): Promise<PluginListEntry[]> {
    await this.#endCutOffInstalls()
    this.scan()
    for (const { id } of this.getEnabled())
      if (await this.#firstMoments.haveEndedProgram(id))
        this.#problems.set(id, { reason: t('plugins.endedProgram'), refused: [] })
      else await this.#startOrLog(id)
    return this.#changed()
  }

  async enable(id: string): Promise<PluginListEntry[]> {
    await this.#allow(id, { enabled: true })
    await this.#startIfEnabled(id)
    return this.#changed()
  }

  async disable(id: string): Promise<PluginListEntry[]> {
    await this.#allow(id, { enabled: false })
    await this.stopPlugin(id)
    return this.#changed()
  }

  async uninstall(id: string): Promise<PluginListEntry[]> {
    const { path } = this.#find(id)
    await this.stopPlugin(id)
    await rm(path, { recursive: true, force: true })
    await this.#allowed.forget(path)
    this.#plugins.delete(id)
    return this.#changed()
  }

  /** A folder or a zip archive. Of an older version, storage and sounds stay, and whether it runs. */
  async install(sourcePath: string): Promise<PluginListEntry[]> {
    await this.#endCutOffInstalls()
    const { plugin, old } = await installPlugin(sourcePath, this.#folder, {
      plugins: () => [...this.#plugins.values()],
      stop: async ({ id }) => {
        const wasRunning = this.#runs.has(id)
        await this.stopPlugin(id)
        return () => wasRunning && void this.#startOrLog(id)
      },
    })
    // Before it may do more than the older one, people switch it on themselves.
    const asksNoMore = plugin.permissions.every((permission) => old?.permissions.includes(permission))
    await this.#allowed.put({ ...plugin, enabled: !!old?.enabled && asksNoMore, isUnfenced: false })
    if (old && old.path !== plugin.path) await this.#allowed.forget(old.path)
    this.scan()
    await this.#startOrLog(plugin.id)
    return this.#changed()
  }

  /** Without its fence, a plugin can do all that the user can. */
  async setFence(id: string, isUnfenced: boolean): Promise<PluginListEntry[]> {
    // Between the two, the list would offer people neither to allow it anything nor to stop that.
    if (isUnfenced) await this.#allow(id, { isUnfenced })
    await this.stopPlugin(id)
    if (!isUnfenced) await this.#allow(id, { isUnfenced })
    await this.#startIfEnabled(id)
    return this.#changed()
  }

  async openUi(id: string): Promise<PluginOpenUiResult> {
    const plugin = this.#find(id)
    if (!plugin.enabled) throw new Error(`Plugin disabled: ${id}`)
    await this.startPlugin(plugin)
    const run = this.#runs.get(id)
    if (!run?.isActive) throw new Error(`Plugin not running: ${id}`)
    if (run.hasOpenUi) {
      await run.openUi()
      return { ok: true }
    }
    const mainWindowUrl = plugin.ui?.mainWindowUrl?.trim()
    if (!mainWindowUrl) throw new Error(`Plugin has no openable UI: ${id}`)
    return { ok: true, mainWindowUrl }
  }

  /** Settles when the plugin is active. One that starts already is not started twice. */
  async startPlugin(plugin: PluginRecord): Promise<void> {
    const last = this.#runs.get(plugin.id)
    if (last?.isStopping) {
      await last.ended
      return this.#startIfEnabled(plugin.id)
    }
    await (last ?? this.#run(plugin)).started
  }

  async stopPlugin(id: string): Promise<void> {
    await this.#runs.get(id)?.stop()
  }

  notifyPluginStopped(id: string, reason: StopReason): void {
    try {
      this.#bridge?.pluginStopped(id, reason)
    } catch (error) {
      console.warn(`[plugins] cleanup after ${id} ${reason} failed`, error)
    }
  }

  createContext(plugin: PluginRecord, unsubs: (() => void)[], lifecycle: Lifecycle): PluginContext {
    if (!this.#bridge) throw new Error('PluginHost bridge not set')
    return createPluginContext(plugin, this.#bridge, unsubs, lifecycle)
  }

  #endCutOffInstalls(): Promise<void> {
    this.#cutOffInstallsEnded ??= endCutOffInstalls(this.#folder).catch(console.warn)
    return this.#cutOffInstallsEnded
  }

  async #allow(id: string, changes: Partial<Pick<PluginRecord, 'enabled' | 'isUnfenced'>>): Promise<void> {
    await this.#allowed.put(Object.assign(this.#find(id), changes))
  }

  #changed(): PluginListEntry[] {
    this.onChanged.tell()
    return this.list()
  }

  #find(id: string): PluginRecord {
    const plugin = this.#plugins.get(assertPluginId(id))
    if (!plugin) throw new Error(`Plugin not found: ${id}`)
    assertPluginFolder(this.#folder, plugin.path)
    return plugin
  }

  #run(plugin: PluginRecord): PluginRun {
    const { id, version, isUnfenced } = plugin
    // It outlives the request that starts it.
    const run = withoutPin(() =>
      runPlugin(plugin, {
        isFenced: !isUnfenced,
        prepare: async () => {
          await preparePlugin(this.#folder, plugin)
          if (isUnfenced) await this.#firstMoments.begin(id)
        },
        createContext: (unsubs, lifecycle) => this.createContext(plugin, unsubs, lifecycle),
        changed: this.onChanged.tell,
      }),
    )
    this.#runs.set(id, run)
    this.#problems.delete(id)
    run.started.then(
      () => {
        if (run.isActive) console.info(`[plugins] started ${id} v${version}`)
        this.#firstMoments.isNearlyOver(id)
      },
      () => {},
    )
    run.ended.then(({ reason, error, wasActivated }) => {
      this.#runs.delete(id)
      void this.#firstMoments.isOver(id)
      if (wasActivated) this.notifyPluginStopped(id, reason)
      console.info(`[plugins] stopped ${id}`)
      if (error) {
        this.#problems.set(id, { reason: errorMessage(error), refused: run.refused })
        this.onFailed.tell(plugin, errorMessage(error))
      }
      this.onChanged.tell()
    })
    return run
  }

  /** Whatever took its time before that: people may have changed their mind. */
  async #startIfEnabled(id: string): Promise<void> {
    const plugin = this.#plugins.get(id)
    if (plugin?.enabled) await this.startPlugin(plugin)
  }

  /** The list says why, and so does the log. */
  async #startOrLog(id: string): Promise<void> {
    await this.#startIfEnabled(id).catch((error) => console.error(`[plugins] failed to start ${id}`, error))
  }

  #describe(plugin: PluginRecord): PluginListEntry {
    const { id, enabled, ui } = plugin
    const run = this.#runs.get(id)
    const problem = enabled && !run ? this.#problems.get(id) : undefined
    const hasUi = pluginDeclaresUi(plugin) || run?.hasOpenUi || !!ui?.mainWindowUrl?.trim()
    return {
      ...plugin,
      running: run?.isActive ?? false,
      canOpenUi: enabled && hasUi,
      problem: problem?.reason,
      refused: [...((run ?? problem)?.refused ?? [])],
    }
  }
}

async function preparePlugin(folder: string, plugin: PluginRecord): Promise<void> {
  const { id, path, entry } = plugin
  assertPluginFolder(folder, path)
  refuseMoreThanAllowed(plugin)
  await refuseLinksOut(path)
  await ensurePluginPackageJson(path, id)
  if (!existsSync(join(path, entry))) throw new Error(`Plugin entry missing: ${entry}`)
}
