import type { PluginConnections, PluginEvents, PluginVoice } from './plugin-context.ts'

/** What a plugin's manifest has to name before the plugin may do this. */
export const PERMISSIONS = {
  connection: {
    listConnections: 'connection.read',
    getState: 'connection.read',
    getServerUid: 'connection.read',
    moveSelfToChannel: 'connection.move',
    setOwnNickname: 'connection.nickname',
    findClientByName: 'connection.read',
  } satisfies Record<keyof PluginConnections, string>,
  voice: {
    setClientVolume: 'voice.volume',
    setClientMuted: 'voice.volume',
    setSpatialEnabled: 'voice.spatial',
    setListenerPose: 'voice.spatial',
    setClientPose: 'voice.spatial',
    clearClientPose: 'voice.spatial',
    resetSpatial: 'voice.spatial',
    setWhisperTargets: 'voice.whisper',
    clearWhisper: 'voice.whisper',
    playSound: 'voice.sound',
    stopSound: 'voice.sound',
    playTransmitSound: 'voice.sound',
    stopTransmitSound: 'voice.sound',
  } satisfies Record<keyof PluginVoice, string>,
  events: {
    onTalkState: 'events.talk',
    onMuteState: 'events.mute',
    onConnectionChange: 'events.connection',
  } satisfies Record<keyof PluginEvents, string>,
}

/** Asks the manifest, on both sides of the pipe. */
export function createPermissions({ id, permissions }: { id: string; permissions: readonly string[] }) {
  const granted = new Set(permissions.filter((permission) => permission.trim()))
  return {
    hasPermission: (permission: string) => granted.has(permission),
    requirePermission(permission: string): void {
      if (!granted.has(permission)) throw new Error(`Plugin ${id} missing permission: ${permission}`)
    },
  }
}
