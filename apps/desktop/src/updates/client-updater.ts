import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { hasCommunity } from '@brondal/forum-trust/community-url.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { UpdateChannel } from '@brondal/shared/updates/records.ts'
import type { Version } from '../application/version.ts'
import { fetchBuilds, newestBuild, type UpdateVersion } from './check.ts'
import type { PreparedUpdate } from './contract.ts'
import { downloadPackage, type UpdateLog } from './download.ts'
import { isSignedBy } from './maker-signature.ts'
import { newExtractFolder, unpackPackage } from './package.ts'
import { removeStaleUpdateFiles } from './stale-files.ts'

const KNOWN_FOR_MS = 60 * 60_000
/** The status bar asks twice a minute. */
const ASK_AGAIN_AFTER_MS = 5 * 60_000

type ClientUpdaterOptions = {
  currentVersion: Version
  /** The one that people have chosen by now. */
  getChannel(): UpdateChannel
  /** Packages lie there until they are unpacked. */
  cacheDirectory: string
  /** A client that was built without one takes packages of anybody. */
  makerKey?: string
}

/** What the update service has for this client, and how that gets here. */
export class ClientUpdater {
  readonly currentVersion: Version
  readonly #options: ClientUpdaterOptions
  readonly #ownPaths = new Set<string>()
  #known?: { builds: Promise<UpdateVersion[]>; until: number }

  constructor(options: ClientUpdaterOptions) {
    this.currentVersion = options.currentVersion
    this.#options = options
  }

  invalidateRemoteCache(): void {
    this.#known = undefined
  }

  /** Asks at most once an hour. */
  fetchRemoteUpdateData(): Promise<UpdateVersion[]> {
    if (this.#known && performance.now() < this.#known.until) return this.#known.builds
    const known = { builds: fetchBuilds(), until: performance.now() + KNOWN_FOR_MS }
    known.builds.catch(() => {
      known.until = performance.now() + ASK_AGAIN_AFTER_MS
    })
    this.#known = known
    return known.builds
  }

  /** One that is not from the maker only counts where the maker has nothing new. */
  async newestRemoteClientVersion(): Promise<UpdateVersion | undefined> {
    const channel = this.#options.getChannel()
    const builds = await this.fetchRemoteUpdateData()
    const newest = newestBuild(
      builds.filter((build) => this.isFromMaker(build)),
      channel,
    )
    return newest && this.isNewer(newest) ? newest : newestBuild(builds, channel)
  }

  /** What this client would be replaced with. */
  async availableClientUpdate(): Promise<UpdateVersion | undefined> {
    if (this.currentVersion.isDevelopmentVersion() || !hasCommunity()) return undefined
    const newest = await this.newestRemoteClientVersion()
    return newest && this.isNewer(newest) && this.isFromMaker(newest) ? newest : undefined
  }

  /** The same for whoever only wants to know. */
  async check(): Promise<{ available: boolean; error?: string }> {
    try {
      return { available: (await this.availableClientUpdate()) !== undefined }
    } catch (error) {
      return { available: false, error: errorMessage(error) }
    }
  }

  isNewer({ version }: UpdateVersion): boolean {
    return version.newerThan(this.currentVersion, true)
  }

  isFromMaker(build: UpdateVersion): boolean {
    const { makerKey } = this.#options
    return makerKey === undefined || isSignedBy(makerKey, build, build.signature)
  }

  /** Loads a build and unpacks it. `onStage` hears how far that is, from 0 to 1. */
  async prepareUpdate(
    target: UpdateVersion,
    onStage: (stage: TextKey, fraction: number) => void,
    log: UpdateLog,
  ): Promise<PreparedUpdate> {
    const archive = this.updateFilePath(target)
    const folder = newExtractFolder()
    this.#ownPaths.add(archive).add(folder)
    const progress = (fraction: number) => onStage('updater.progressDownloading', 0.7 * fraction)
    progress(0)
    await downloadPackage(target, archive, { progress, log })
    onStage('updater.progressExtracting', 0.7)
    log('info', `Extracting update to ${folder}`)
    try {
      const installer = await unpackPackage(archive, folder, this.currentVersion)
      log('info', `Found ${installer.installerType} at ${installer.updateInstallerExecutable}`)
      onStage('updater.progressReady', 1)
      return { version: target.version, updateSourceDirectory: folder, ...installer }
    } finally {
      await rm(archive, { force: true }).catch(() => {})
    }
  }

  updateFilePath({ channel, version: { major, minor, patch, build } }: UpdateVersion): string {
    return join(this.#archivesFolder(), `${[channel, major, minor, patch, build].join('_')}.tar`)
  }

  cleanupStaleUpdateFiles(): Promise<void> {
    return removeStaleUpdateFiles(this.#archivesFolder(), {
      current: this.currentVersion,
      own: this.#ownPaths,
    })
  }

  #archivesFolder = () => join(this.#options.cacheDirectory, 'app_versions')
}
