import type {
  ClientPose,
  ListenerPose,
  PluginClient,
  PluginConnection,
  PluginConnectionState,
  PluginEvents,
} from '@brondal/plugin-host/plugin-context.ts'

export type StopReason = 'stopped' | 'crashed'

/**
 * What plugins do in the program, and what has to be undone when they end. Whoever calls has checked their permissions,
 * and nothing else: the values are a stranger's. `owner` is the id of the plugin.
 */
export type BridgeOperations = ConnectionOperations &
  VolumeOperations &
  PlaceOperations &
  WhisperOperations &
  SoundOperations &
  PluginEvents & {
    pluginStopped(pluginId: string, reason: StopReason): void
  }

// connections.ts
export type ConnectionOperations = {
  listConnections(): Promise<PluginConnection[]>
  getConnectionState(connectionId?: string): Promise<PluginConnectionState>
  getServerUid(connectionId?: string): Promise<string | undefined>
  moveSelfToChannel(channelId: string, password?: string, connectionId?: string): Promise<void>
  setOwnNickname(nickname: string, connectionId?: string): Promise<void>
  findClientByName(name: string, connectionId?: string): Promise<PluginClient | undefined>
}

// volumes.ts
export type VolumeOperations = {
  setClientVolume(clientId: number, volume: number, connectionId?: string, owner?: string): Promise<void>
  setClientMuted(clientId: number, muted: boolean, connectionId?: string): Promise<void>
}

// places.ts
export type PlaceOperations = {
  setSpatialEnabled(enabled: boolean, owner?: string): Promise<void>
  setListenerPose(pose: ListenerPose, owner?: string): Promise<void>
  setClientPose(clientId: number, pose: ClientPose, connectionId?: string, owner?: string): Promise<void>
  clearClientPose(clientId: number, connectionId?: string): Promise<void>
  /** The tab that people hear is another one, or new: places that wait for it count now. */
  reapplyDeferredSpatial(): void
  resetSpatial(owner?: string): Promise<void>
}

// whisper.ts
export type WhisperOperations = {
  setWhisperTargets(clientIds: number[]): Promise<void>
  clearWhisper(): Promise<void>
}

// sounds.ts
export type SoundOperations = {
  playSound(file: string, options?: { handle?: string; loop?: boolean }, owner?: string): Promise<void>
  stopSound(handle: string, owner?: string): Promise<void>
  playTransmitSound(
    filePath: string,
    options?: { volume?: number; hearLocal?: boolean; muteMic?: boolean },
    owner?: string,
  ): Promise<void>
  stopTransmitSound(): Promise<void>
}
