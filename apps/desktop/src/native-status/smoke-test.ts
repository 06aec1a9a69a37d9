/*
 * Tries out the native connection module by loading it, making one connection and destroying it
 * again. Each step adds a line to the report. Loading and spawning decide the result, while the
 * other modules are merely listed as loaded or missing.
 */
import type { ConnectionModule, ServerConnection } from '@brondal/native-bridge/connection-module.ts'
import { loadNativeConnection } from '@brondal/native-bridge/load.ts'
import { preferNativeVoice } from '@brondal/native-bridge/prefer-native-voice.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { getNativeStatus } from './native-status.ts'

/** Whether a connection could be made, and what there is to make it with, in lines for whoever looks after it. */
export function smokeTest(): { ok: boolean; details: string[] } {
  const loaded = loadNativeConnection()
  // Nothing further can be tried without the module, so the report ends with the reason and what
  // follows from it.
  if (!loaded.ok) {
    const reason = `connection: FAIL (${loaded.error || 'missing'})`
    return { ok: false, details: [reason, 'transport: unavailable (native missing)', 'voice: unavailable'] }
  }
  const { dns, ppt, crashHandler, abi = '?' } = getNativeStatus()
  const wordFor = (isLoaded: boolean) => (isLoaded ? 'loaded' : 'missing')
  const details = [
    `connection: LOAD ok (${loaded.path})`,
    'transport: native',
    `voice: ${preferNativeVoice() ? 'native miniaudio' : 'WebAudio'}`,
    `dns: ${wordFor(dns)}`,
    `ppt: ${wordFor(ppt)}`,
    `crash_handler: ${wordFor(crashHandler)}`,
    `abi: ${abi}`,
  ]
  try {
    const connection = loaded.module.spawn_server_connection()
    details.push(`spawn_server_connection: OK (${typeof connection})`)
    // Comes after the success line and swallows its own errors, so trouble with destroying does
    // not turn a working spawn into a failure.
    end(loaded.module, connection)
    return { ok: true, details }
  } catch (error) {
    details.push(`spawn_server_connection: FAIL (${errorMessage(error)})`)
    return { ok: false, details }
  }
}

function end(module: ConnectionModule, connection: ServerConnection): void {
  try {
    module.destroy_server_connection(connection)
  } catch {
    // It was never connected.
  }
}
