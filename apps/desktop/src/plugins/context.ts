import { createPermissions, PERMISSIONS } from '@brondal/plugin-host/permissions.ts'
import type { PluginContext, PluginNews, PluginVoice } from '@brondal/plugin-host/plugin-context.ts'
import { openStorage } from '@brondal/plugin-host/storage.ts'
import type { PluginHostBridge } from './bridge/bridge.ts'
import type { PluginRecord } from './plugin-folder.ts'

/** One start of a plugin. */
export type Lifecycle = { stopped: boolean; lateCallLogged: boolean }

/**
 * The context as the program has it. The plugin's process has one of its own, which asks this one, and may have been made
 * to ask for anything: permissions count here.
 */
export function createPluginContext(
  plugin: PluginRecord,
  bridge: PluginHostBridge,
  unsubs: (() => void)[],
  lifecycle: Lifecycle,
): PluginContext {
  const { id: owner, name, version, path } = plugin
  const permissions = createPermissions(plugin)

  /** The call needs the permission of its name. */
  function guarded<Group extends 'connection' | 'voice'>(group: Group, calls: PluginContext[Group]) {
    const all = Object.entries(calls).map(([call, run]) => [
      call,
      async (...values: never[]) => {
        permissions.requirePermission((PERMISSIONS[group] as Record<string, string>)[call]!)
        return (run as (...values: never[]) => unknown)(...values)
      },
    ])
    return Object.fromEntries(all) as PluginContext[Group]
  }

  /** What would last is left alone once the plugin has ended: nobody would undo it. */
  function whileRunning<Call extends keyof PluginVoice>(
    call: Call,
    run: PluginVoice[Call],
  ): PluginVoice[Call] {
    return (async (...values: never[]) => {
      if (!lifecycle.stopped) return (run as (...values: never[]) => Promise<void>)(...values)
      if (!lifecycle.lateCallLogged)
        console.warn(`[plugins] ${owner} is stopped — ignoring late voice.${call} call(s)`)
      lifecycle.lateCallLogged = true
    }) as PluginVoice[Call]
  }

  const follow =
    <Name extends keyof PluginNews>(news: Name) =>
    (handler: (event: PluginNews[Name]) => void) => {
      permissions.requirePermission(PERMISSIONS.events[news])
      const unsubscribe = (bridge[news] as (handler: (event: PluginNews[Name]) => void) => () => void)(
        handler,
      )
      unsubs.push(unsubscribe)
      return unsubscribe
    }

  const log =
    (level: 'info' | 'warn' | 'error') =>
    (...things: unknown[]) =>
      console[level](`[plugin:${owner}]`, ...things)

  return {
    id: owner,
    name,
    version,
    pluginPath: path,
    log: { info: log('info'), warn: log('warn'), error: log('error') },
    storage: openStorage(path),
    ...permissions,
    connection: guarded('connection', {
      listConnections: () => bridge.listConnections(),
      getState: (connectionId) => bridge.getConnectionState(connectionId),
      getServerUid: (connectionId) => bridge.getServerUid(connectionId),
      moveSelfToChannel: (...move) => bridge.moveSelfToChannel(...move),
      setOwnNickname: (...change) => bridge.setOwnNickname(...change),
      findClientByName: (...wanted) => bridge.findClientByName(...wanted),
    }),
    voice: guarded('voice', {
      setClientVolume: whileRunning('setClientVolume', (clientId, volume, connectionId) =>
        bridge.setClientVolume(clientId, volume, connectionId, owner),
      ),
      setClientMuted: whileRunning('setClientMuted', (...change) => bridge.setClientMuted(...change)),
      setSpatialEnabled: whileRunning('setSpatialEnabled', (enabled) =>
        bridge.setSpatialEnabled(enabled, owner),
      ),
      setListenerPose: whileRunning('setListenerPose', (pose) => bridge.setListenerPose(pose, owner)),
      setClientPose: whileRunning('setClientPose', (clientId, pose, connectionId) =>
        bridge.setClientPose(clientId, pose, connectionId, owner),
      ),
      clearClientPose: (...client) => bridge.clearClientPose(...client),
      resetSpatial: () => bridge.resetSpatial(owner),
      setWhisperTargets: (clientIds) => bridge.setWhisperTargets(clientIds),
      clearWhisper: () => bridge.clearWhisper(),
      async playSound(file, options) {
        await bridge.playSound(file, options, owner)
        // The plugin may have ended meanwhile, and nobody else ends a sound that repeats.
        if (lifecycle.stopped) await bridge.stopSound(options?.handle ?? file, owner)
      },
      stopSound: (handle) => bridge.stopSound(handle, owner),
      playTransmitSound: whileRunning('playTransmitSound', (path, options) =>
        bridge.playTransmitSound(path, options, owner),
      ),
      stopTransmitSound: () => bridge.stopTransmitSound(),
    }),
    events: {
      onTalkState: follow('onTalkState'),
      onMuteState: follow('onMuteState'),
      onConnectionChange: follow('onConnectionChange'),
    },
  }
}
