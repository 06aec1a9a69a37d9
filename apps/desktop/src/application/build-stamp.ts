import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { app } from '@brondal/shell/app.ts'
import { isPackagedApp } from '@brondal/shell/app-paths.ts'
import { toVersion, type Version, type VersionNumbers } from './version.ts'

/** What a build says of itself, in `app-info.json`. */
export type AppInfo = {
  version: 2
  clientVersion: VersionNumbers
  /** The updates of whoever has never chosen a channel. */
  clientChannel: string
  uiPackChannel: string
}

export type AppInfoCandidate = {
  label: string
  path: string
  status: 'ok' | 'missing' | 'invalid'
  error?: string
  stamp?: string
  data?: AppInfo
}

const DEV_APP_INFO: AppInfo = {
  version: 2,
  clientVersion: { major: 0, minor: 0, patch: 0, buildIndex: 0 },
  clientChannel: 'release',
  uiPackChannel: 'release',
}

/** The stamp that this client runs under. A checkout has none. */
export function loadAppInfo(appPath = app.getAppPath()): AppInfo {
  if (!isPackagedApp(appPath)) {
    return { ...DEV_APP_INFO, clientVersion: { ...DEV_APP_INFO.clientVersion, timestamp: Date.now() } }
  }
  const found = readAppInfoCandidates(appPath).flatMap(({ data }) => data ?? [])
  if (found.length === 0) throw new Error('app-info.json not found')
  // A package manager may leave an old one behind, which would offer people the update that they have.
  return found.reduce((newest, info) =>
    appInfoToVersion(info).newerThan(appInfoToVersion(newest), true) ? info : newest,
  )
}

export const appInfoToVersion = ({ clientVersion }: AppInfo): Version => toVersion(clientVersion)

/** What is installed here. A checkout has no version, and nor has an installation that has lost its stamps. */
export function installedVersion(): Version | undefined {
  try {
    return app.isPackaged ? appInfoToVersion(loadAppInfo()) : undefined
  } catch {
    return undefined
  }
}

/** The version that servers, reports and the log get to read. */
export const resolveProtocolClientVersion = () => installedVersion()?.toString() ?? '2.?.? DEV'

/** Every place that may hold a stamp of this build. */
export function readAppInfoCandidates(appPath = app.getAppPath()): AppInfoCandidate[] {
  if (!isPackagedApp(appPath)) return []
  const places = { 'install-root': '../..', resources: '..', application: '.' }
  return Object.entries(places).map(([label, folder]) =>
    readCandidate(label, join(appPath, folder, 'app-info.json')),
  )
}

function readCandidate(label: string, path: string): AppInfoCandidate {
  if (!existsSync(path)) return { label, path, status: 'missing' }
  try {
    const data = JSON.parse(readFileSync(path, 'utf8'))
    if (data?.version !== 2 || !data.clientVersion) throw new Error('unsupported format')
    return { label, path, status: 'ok', stamp: appInfoToVersion(data).toString(true), data }
  } catch (error) {
    return { label, path, status: 'invalid', error: errorMessage(error) }
  }
}
