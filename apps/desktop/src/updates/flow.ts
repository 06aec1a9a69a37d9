import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import {
  UPDATE_RELEASE_CHANNEL_ENABLED,
  type UpdateDownloadResult,
  type UpdaterPhase,
  type UpdaterProgress,
  type UpdaterStatus,
} from '@brondal/shared/updates/records.ts'
import { isSilence, isTimeout } from '../community/ask.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { inOurWords } from '../i18n/system-failure.ts'
import type { UpdatePreferencesService } from '../preferences/updates.ts'
import { broadcast } from '../windows/broadcast.ts'
import type { UpdateVersion } from './check.ts'
import type { ClientUpdater } from './client-updater.ts'
import { type InstallSurroundings, type PreparedUpdate, UpdateUserNotifiedError } from './contract.ts'
import type { UpdateLog } from './download.ts'
import { findPackagedInstallRoot } from './install/client-files.ts'
import { isLinuxAppImageRuntime, offerAppImageManualUpdate } from './install/linux/appimage.ts'
import { runInstall } from './install/run-install.ts'

type UpdateFlowOptions = {
  updater: ClientUpdater
  preferences: UpdatePreferencesService
  surroundings: Omit<InstallSurroundings, 'log'>
}

/** From the question for a new version to its start. Every window can follow it, and one that opens later catches up. */
export class UpdateFlow {
  readonly #updater: ClientUpdater
  readonly #preferences: UpdatePreferencesService
  readonly #surroundings: InstallSurroundings
  #status: UpdaterStatus
  #progress: UpdaterProgress = { message: '', progress: 0 }
  #isUpdating = false
  /** The newest one. People may choose another channel before it is through. */
  #refresh?: object

  constructor({ updater, preferences, surroundings }: UpdateFlowOptions) {
    this.#updater = updater
    this.#preferences = preferences
    this.#surroundings = { ...surroundings, log }
    this.#status = this.#statusOf('checking')
  }

  /** Always ends with a status that says something, whatever fails. */
  async refreshUpdaterStatus(): Promise<UpdaterStatus> {
    if (this.#isUpdating) {
      broadcast('updater.progressed', this.#progress)
      return this.#emitStatus(this.#status)
    }
    const refresh = {}
    this.#refresh = refresh
    this.#updater.invalidateRemoteCache()
    this.#emitStatus(this.#statusOf('checking'))
    const status = await this.#findStatus()
    return refresh === this.#refresh && !this.#isUpdating ? this.#emitStatus(status) : this.#status
  }

  async setUpdateChannel(channel: string): Promise<UpdaterStatus> {
    if (this.#isUpdating) throw new Failure('updater.downloadInProgress')
    // It holds at once, and every window shows it before it is written.
    const kept = this.#preferences.setChannel(channel)
    const status = await this.refreshUpdaterStatus()
    await kept
    return status
  }

  /** Loads and installs what is newest now. On success the program ends, and the new one opens. */
  async downloadUpdate(): Promise<UpdateDownloadResult> {
    if (this.#isUpdating) throw new Failure('updater.downloadInProgress')
    this.#isUpdating = true
    let target: UpdateVersion | undefined
    try {
      target = await this.#updater.availableClientUpdate()
      if (!target) throw new Error((await this.#findStatus()).message ?? t('updater.unavailableBody'))
      await this.#refuseAsAppImage(target)
      const update = await this.#prepare(target)
      this.#emitStatus(this.#statusOf('installing', target, t('updater.progressInstalling')))
      this.#showProgress('updater.progressInstalling', 1)
      log('info', t('updater.willRestart'))
      await runInstall(update, this.#surroundings)
      // People stay after all, and can come back to it.
      this.#emitStatus(await this.#findStatus())
      const { installerType, updateInstallerExecutable: installer } = update
      return { bytes: 0, version: update.version.toString(), installerType, installer }
    } catch (error) {
      const message = errorMessage(inOurWords(error))
      broadcast('updater.failed', { ok: false, error: message })
      this.#emitStatus(this.#statusOf('error', target, message))
      throw error
    } finally {
      this.#isUpdating = false
    }
  }

  async #prepare(target: UpdateVersion): Promise<PreparedUpdate> {
    this.#emitStatus(this.#statusOf('downloading', target, t('updater.progressDownloading')))
    return this.#updater.prepareUpdate(target, (stage, fraction) => this.#showProgress(stage, fraction), log)
  }

  /** One file, mounted where nobody can write: people have to replace it themselves. */
  async #refuseAsAppImage(target: UpdateVersion): Promise<void> {
    if (!isLinuxAppImageRuntime(findPackagedInstallRoot())) return
    throw new UpdateUserNotifiedError(await offerAppImageManualUpdate(target))
  }

  async #findStatus(): Promise<UpdaterStatus> {
    if (this.#updater.currentVersion.isDevelopmentVersion())
      return this.#statusOf('unavailable', undefined, t('updater.devBuildBlocked'))
    try {
      const newest = await this.#updater.newestRemoteClientVersion()
      if (!newest) return this.#statusOf('unavailable', undefined, t('updater.unavailableBody'))
      if (!this.#updater.isNewer(newest)) return this.#statusOf('upToDate', newest)
      const version = newest.version.toString()
      return this.#updater.isFromMaker(newest)
        ? this.#statusOf('available', newest, t('updater.availableBody', { version }))
        : this.#statusOf('unavailable', newest, t('updates.notFromMaker', { version }))
    } catch (error) {
      console.warn('[updater] update check failed:', errorMessage(error))
      return this.#statusOf('error', undefined, whyUnknown(error))
    }
  }

  #statusOf(phase: UpdaterPhase, latest?: UpdateVersion, message?: string): UpdaterStatus {
    const { currentVersion } = this.#updater
    return {
      phase,
      currentVersion: currentVersion.toString(),
      currentTimestamp: currentVersion.timestamp,
      ...(latest && {
        latestVersion: latest.version.toString(),
        latestTimestamp: latest.version.timestamp,
      }),
      channel: this.#preferences.getChannel(),
      message,
      canUpdate: !currentVersion.isDevelopmentVersion(),
      releaseChannelEnabled: UPDATE_RELEASE_CHANNEL_ENABLED,
    }
  }

  #emitStatus(status: UpdaterStatus): UpdaterStatus {
    this.#status = status
    broadcast('updater.statusChanged', status)
    return status
  }

  #showProgress(stage: TextKey, progress: number): void {
    this.#progress = { message: t(stage), progress }
    broadcast('updater.progressed', this.#progress)
  }
}

const log: UpdateLog = (type, message) => {
  console.info(`[updater] ${message}`)
  broadcast('updater.logged', { type, message })
}

function whyUnknown(error: unknown): string {
  if (isTimeout(error)) return t('updater.checkTimedOut')
  return error instanceof Failure && !isSilence(error) ? error.message : t('updater.apiUnreachable')
}
