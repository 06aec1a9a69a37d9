import { resolveNativePath } from '@brondal/native-bridge/folders.ts'
import { CONNECTION_NODE, type NativeAddonKind, tryLoadAddon } from '@brondal/native-bridge/load.ts'
import type { NativeStatus } from '@brondal/shared/native-status/records.ts'

/** Which native modules can be used. The one for connections counts as soon as it is there: it takes time to load. */
export function getNativeStatus(): NativeStatus {
  const path = resolveNativePath(CONNECTION_NODE)
  const connection = path !== undefined
  const isUsable = (kind: NativeAddonKind) => tryLoadAddon(kind).ok
  return {
    connection,
    dns: isUsable('dns'),
    ppt: isUsable('ppt'),
    crashHandler: isUsable('crash_handler'),
    portaudio: false,
    connectionUsable: connection,
    // Without a sound library, the pages play and send the voices.
    audioUsable: connection,
    abi: Number(process.versions.modules) || undefined,
    path: path ?? 'unavailable',
  }
}
