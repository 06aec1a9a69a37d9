/** Who the plugin is, as its manifest says. */
export type PluginIdentity = {
  id: string
  name: string
  version: string
  /** Its own folder, where it may read and write. */
  pluginPath: string
}

/** All that a plugin can do in the program. `activate` gets it. */
export type PluginContext = PluginIdentity & {
  log: Record<LogLevel, (...things: unknown[]) => void>
  /** Small things that outlive the plugin, an update included. */
  storage: {
    get(key: string): Promise<unknown>
    set(key: string, value: unknown): Promise<void>
  }
  /** Throws unless the manifest names it. */
  requirePermission(permission: string): void
  hasPermission(permission: string): boolean
  connection: PluginConnections
  voice: PluginVoice
  events: PluginEvents
}

export type LogLevel = 'info' | 'warn' | 'error'

/** A server tab by its id, address or label. Without one, the tab in front is meant, or whom people hear. */
type Target = string | undefined

export type PluginConnections = {
  listConnections(): Promise<PluginConnection[]>
  getState(connectionId?: Target): Promise<PluginConnectionState>
  getServerUid(connectionId?: Target): Promise<string | undefined>
  /** `channelId` is "ch-" and the number of the channel. */
  moveSelfToChannel(channelId: string, password?: string, connectionId?: Target): Promise<void>
  setOwnNickname(nickname: string, connectionId?: Target): Promise<void>
  /** Whoever is called so, or else the first one whose name holds it. */
  findClientByName(name: string, connectionId?: Target): Promise<PluginClient | undefined>
}

export type PluginConnection = {
  connectionId: string
  address: string
  label: string
  connected: boolean
  active: boolean
}
export type PluginConnectionState = {
  connected: boolean
  address: string
  /** The own one. */
  clientId?: number
  nickname?: string
  channelId?: string
  connectionId?: string
}
export type PluginClient = PluginPerson & { nickname: string; talking: boolean }
/** Servers give the `clientId` of whoever leaves to the next one. By `uniqueId`, people are known wherever they come back. */
type PluginPerson = { clientId: number; uniqueId: string }

export type PluginVoice = {
  /** From 0 to 1.6. With 1, people sound as without the plugin. */
  setClientVolume(clientId: number, volume: number, connectionId?: Target): Promise<void>
  /** Outlives the plugin. */
  setClientMuted(clientId: number, muted: boolean, connectionId?: Target): Promise<void>

  /** While a plugin gives places, whoever has none is silent. */
  setSpatialEnabled(enabled: boolean): Promise<void>
  setListenerPose(pose: ListenerPose): Promise<void>
  setClientPose(clientId: number, pose: ClientPose, connectionId?: Target): Promise<void>
  clearClientPose(clientId: number, connectionId?: Target): Promise<void>
  resetSpatial(): Promise<void>

  /** Whom people whisper to while they hold the key for it. */
  setWhisperTargets(clientIds: number[]): Promise<void>
  clearWhisper(): Promise<void>

  /** A sound of the pack "speech", which people alone hear. With `loop`, it is repeated until `stopSound`: 4 at most. */
  playSound(file: string, options?: { handle?: string; loop?: boolean }): Promise<void>
  /** By its handle, or else by the name of its file. */
  stopSound(handle: string): Promise<void>
  /** Others hear this file. */
  playTransmitSound(
    filePath: string,
    options?: { volume?: number; hearLocal?: boolean; muteMic?: boolean },
  ): Promise<void>
  stopTransmitSound(): Promise<void>
}

export type ListenerPose = { x: number; y?: number; z: number; yawDeg?: number }
export type ClientPose = {
  x: number
  y?: number
  z: number
  /** How far somebody is heard: 22, unless said otherwise. */
  voiceRange?: number
  /** With false, nobody hears them. */
  alive?: boolean
  /** From 0 to 1.6, wherever they stand. */
  volumeOverride?: number
}

export type PluginEvents = {
  [Name in keyof PluginNews]: (handler: (event: PluginNews[Name]) => void) => () => void
}
/** What happens in the tab in front. */
export type PluginNews = {
  onTalkState: PluginPerson & { name: string; talking: boolean }
  onMuteState: { microphoneMuted: boolean; soundMuted: boolean }
  /** True once more as soon as everybody on the server is known. */
  onConnectionChange: { connected: boolean }
}

/** What a plugin's module exports, by itself or as its default. */
export type PluginModule = {
  activate(context: PluginContext): unknown
  deactivate?(): unknown
  /** Opens the plugin's own window. */
  openUi?(): unknown
}
