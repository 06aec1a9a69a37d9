import { type AddressInfo, createServer, type Socket } from 'node:net'
import { createServer as createTlsServer } from 'node:tls'
import { ENCRYPTION, SHARED_WORD } from '@brondal/voice-link/encryption.ts'
import type { Link } from '@brondal/voice-link/link.ts'
import { openWorld, type WorldOptions } from './open-world.ts'
import { createScene, type Scene } from './scene.ts'
import { canBeListed, reportToServerList } from './server-list.ts'
import { serveConnection } from './session.ts'
import { openStorage } from './storage/storage.ts'
import { openVoice } from './voice.ts'
import { createWaitingRoom } from './waiting-room.ts'
import { Reason } from './world/client-rows.ts'
import { sendIdleAway } from './world/idleness.ts'
import { logEvent } from './world/log.ts'
import { tell } from './world/notify.ts'
import { hasAdministrator } from './world/people.ts'
import { administratorKey } from './world/privilege-keys.ts'
import { measureTraffic } from './world/traffic.ts'
import { leaveUnheard } from './world/unheard.ts'
import { openVideo } from './world/video/broadcasts.ts'

export type VoiceServerOptions = WorldOptions & {
  /** Without one, or with 0, the server takes a free port. */
  port?: number
  /** Only this computer reaches the server unless another address is given. */
  host?: string
  /** The community server whose public list the server can be in. Without one, it is in none. */
  communityUrl?: string
  log?(text: string): void
}

export type VoiceServer = {
  port: number
  filePort: number
  /** Makes whoever uses it administrator, once. Empty where it has been used. */
  privilegeKey: string
  hasAdministrator(): boolean
  scene: Scene
  close(): Promise<void>
}

export async function startVoiceServer(options: VoiceServerOptions = {}): Promise<VoiceServer> {
  const { host = '127.0.0.1', folder, communityUrl, log = console.error } = options
  const storage = folder ? await openStorage(folder, log) : undefined
  const world = await openWorld(options, host, storage?.kept).catch(async (error) => {
    await storage?.close()
    throw error
  })
  const sockets = new Set<Socket>()
  const links = new Set<Link>()
  const waitingRoom = createWaitingRoom()
  const encrypted = createTlsServer({
    ...ENCRYPTION,
    pskCallback: () => SHARED_WORD,
    handshakeTimeout: 10_000,
  })
  const listener = createServer((socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    socket.on('error', () => {})
    waitingRoom.enter(socket, () => encrypted.emit('connection', socket))
  })
  encrypted.on('tlsClientError', (_error, socket) => socket.destroy())
  encrypted.on('secureConnection', (socket) => {
    const link = serveConnection(world, socket, log, () => waitingRoom.leave(socket))
    links.add(link)
    socket.on('close', () => links.delete(link))
  })
  await new Promise<void>((resolve, reject) => {
    listener.once('error', reject)
    listener.listen(options.port ?? 0, host, resolve)
  }).catch(async (error) => {
    await world.transfers.close()
    await storage?.close()
    throw error
  })
  logEvent({ world, client: null }, 'server', 'server started')
  const stopMeasuring = measureTraffic(world)
  const stopWatchingIdle = sendIdleAway(world)
  const stopSaving = storage?.keep(world)
  const place = listener.address() as AddressInfo
  const { port } = place
  openVoice(world, place, log)
  openVideo(world, place, log)
  const leaveServerList =
    communityUrl && canBeListed(host, communityUrl)
      ? reportToServerList(world, port, communityUrl, log)
      : async () => {}

  return {
    port,
    filePort: world.transfers.port,
    privilegeKey: administratorKey(world) ?? '',
    hasAdministrator: () => hasAdministrator(world),
    scene: createScene(world),
    async close() {
      const ended = new Promise((resolve) => listener.close(resolve))
      for (const client of world.clients.values()) {
        tell([client], 'notifyclientleftview', { clid: client.id, reasonid: Reason.serverShutdown })
      }
      // Nobody of them has left: it is the server that goes.
      const clients = [...world.clients.values()]
      world.clients.clear()
      for (const { player } of world.musicBots.values()) player.stop()
      logEvent({ world, client: null }, 'server', 'server stopped')
      await Promise.all([...links].map((link) => link.end()))
      for (const client of clients) leaveUnheard(world, client)
      for (const socket of sockets) socket.destroy()
      await Promise.all([
        ended,
        world.transfers.close(),
        world.studio.close(),
        world.voice.close(),
        world.relay.close(),
        leaveServerList(),
      ])
      stopMeasuring()
      stopWatchingIdle()
      for (const { removal } of world.channels.values()) clearTimeout(removal)
      for (const { ending } of world.broadcasts.values()) clearTimeout(ending)
      await stopSaving?.()
      await storage?.close()
    },
  }
}
