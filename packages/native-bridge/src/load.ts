/*
 * Finds the native modules on disk, loads them with require, and turns what require throws into a
 * result with `ok: false` and a text. A load first resolves the path, then prepares the shared
 * libraries if it is for the connection module, then requires the file; the small functions at the
 * end sort the error text. A loaded connection module is kept in loadedConnection, while
 * tryLoadAddon neither reads nor fills that variable.
 */
import { createRequire } from 'node:module'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { ConnectionModule } from './connection-module.ts'
import { candidateNativeDirs, resolveNativePath } from './folders.ts'
import { prepareLinuxNativeLibraryPath } from './linux-libraries.ts'

export const CONNECTION_NODE = 'vavevoved_connection.node'
export const DNS_NODE = 'vavevoved_dns.node'
const PPT_NODE = 'vavevoved_ppt.node'
const CRASH_NODE = 'vavevoved_crash_handler.node'

/** What stands beside the natives in a whole installation. */
type MissingLibrary = 'windowsRuntime' | 'sharedLibrary'
/**
 * Without `path` no file was found. With it, the file was there but did not load.
 */
export type NativeLoadFailure = { ok: false; path?: string; error: string; missing?: MissingLibrary }
type NativeLoadResult = { ok: true; path: string; module: ConnectionModule } | NativeLoadFailure
type NativeAddonResult = { ok: true; path: string; exports: unknown } | NativeLoadFailure
export type NativeAddonKind = 'connection' | 'dns' | 'ppt' | 'crash_handler'

/**
 * An ES module has no require of its own, and import is no substitute for loading a .node file.
 */
const require = createRequire(import.meta.url)
let loadedConnection: (NativeLoadResult & { ok: true }) | undefined

/**
 * Looks for the file without loading it, so true is no promise that loadNativeConnection succeeds.
 */
export function isNativeAvailable(): boolean {
  return resolveNativePath(CONNECTION_NODE) !== undefined
}

/** A loaded module stays for the life of the process. After a failure the next call looks again. */
export function loadNativeConnection(): NativeLoadResult {
  if (loadedConnection) return loadedConnection
  const path = resolveNativePath(CONNECTION_NODE)
  if (!path) {
    // The search climbs up to the root, so the message names just the first six folders.
    const searched = candidateNativeDirs().slice(0, 6).join('; ')
    return { ok: false, error: `Missing ${CONNECTION_NODE} (searched: ${searched})` }
  }
  // Must come before require, since the system looks for the needed libraries while it opens the
  // module.
  prepareLinuxNativeLibraryPath(path)
  const { version, versions } = process
  console.info(`[native] ${CONNECTION_NODE}: runtime ${version}, module ABI ${versions.modules}, ${path}`)
  try {
    // If require throws, nothing is assigned, and so the next call tries again.
    loadedConnection = { ok: true, path, module: require(path) }
    return loadedConnection
  } catch (error) {
    const text = errorMessage(error)
    const missing = missesWindowsRuntime(text) ? 'windowsRuntime' : missingLinuxLibrary(text)
    return { ok: false, path, error: text + abiHint(text), missing }
  }
}

export function tryLoadAddon(kind: NativeAddonKind): NativeAddonResult {
  const fileName = { connection: CONNECTION_NODE, dns: DNS_NODE, ppt: PPT_NODE, crash_handler: CRASH_NODE }[
    kind
  ]
  const path = resolveNativePath(fileName)
  if (!path) return { ok: false, error: `Missing ${fileName}` }
  if (kind === 'connection') prepareLinuxNativeLibraryPath(path)
  try {
    return { ok: true, path, exports: require(path) }
  } catch (error) {
    const text = errorMessage(error)
    return { ok: false, path, error: text, missing: missingLinuxLibrary(text) }
  }
}

function missesWindowsRuntime(text: string): boolean {
  // Windows says it in its own language, and never which file it misses.
  return /specified module could not be found|找不到指定的模块|Impossible de trouver le module/i.test(text)
}

function missingLinuxLibrary(text: string): MissingLibrary | undefined {
  return /libwebrtc-audio-processing|libabsl_/i.test(text) ? 'sharedLibrary' : undefined
}

/**
 * Gives an empty text for other errors, so the caller can append the answer without asking.
 */
function abiHint(text: string): string {
  if (!/did not self-register|compiled against a different|NODE_MODULE_VERSION/i.test(text)) return ''
  const { version, versions } = process
  console.error(`[native] ABI mismatch: runtime ${version}, module ABI ${versions.modules}:`, text)
  return ` (ABI mismatch: runtime ${version} expects module ABI ${versions.modules}; rebuild the vavevoved_* modules for it)`
}
