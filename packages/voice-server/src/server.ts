import type { AddressInfo, Socket } from 'node:net'
import { createServer } from 'node:tls'
import { ENCRYPTION, SHARED_WORD } from './link/encryption.ts'
import type { Link } from './link/link.ts'
import { tell } from './notify.ts'
import { hasAdministrator, openWorld } from './open-world.ts'
import { createScene, type Scene } from './scene.ts'
import { serveConnection } from './session.ts'
import { keepWorld } from './storage.ts'
import { Reason } from './world/client-rows.ts'
import { measureTraffic } from './world/traffic.ts'

export type VoiceServerOptions = {
  /** Without one, or with 0, the server takes a free port. */
  port?: number
  /** The port for files, likewise. */
  filePort?: number
  /** Only this computer reaches the server unless another address is given. */
  host?: string
  name?: string
  password?: string
  maxClients?: number
  /** Where the server keeps its state and files. Without one, it forgets everything when it closes. */
  folder?: string
  /** The first identity becomes administrator. Only on this computer, and there unless told otherwise. */
  firstIsAdministrator?: boolean
  log?(text: string): void
}

export type VoiceServer = {
  port: number
  filePort: number
  /** Makes whoever uses it administrator, once. */
  privilegeKey: string
  hasAdministrator(): boolean
  scene: Scene
  close(): Promise<void>
}

const MOST_VISITORS = 500

export async function startVoiceServer(options: VoiceServerOptions = {}): Promise<VoiceServer> {
  const { host = '127.0.0.1', folder, log = console.error } = options
  const world = await openWorld(options, host)
  const sockets = new Set<Socket>()
  const links = new Set<Link>()
  const listener = createServer({ ...ENCRYPTION, pskCallback: () => SHARED_WORD, handshakeTimeout: 10_000 })
  listener.on('connection', (socket: Socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    if (sockets.size - world.clients.size > MOST_VISITORS) socket.destroy()
  })
  listener.on('tlsClientError', (_error, socket) => socket.destroy())
  listener.on('secureConnection', (socket) => {
    const link = serveConnection(world, socket, log)
    links.add(link)
    socket.on('close', () => links.delete(link))
  })
  await new Promise<void>((resolve, reject) => {
    listener.once('error', reject)
    listener.listen(options.port ?? 0, host, resolve)
  }).catch(async (error) => {
    await world.transfers.close()
    throw error
  })
  const stopMeasuring = measureTraffic(world)
  const stopKeeping = folder ? keepWorld(world, folder) : async () => {}

  return {
    port: (listener.address() as AddressInfo).port,
    filePort: world.transfers.port,
    privilegeKey: [...world.privilegeKeys.keys()][0]!,
    hasAdministrator: () => hasAdministrator(world),
    scene: createScene(world),
    async close() {
      const ended = new Promise((resolve) => listener.close(resolve))
      for (const client of world.clients.values()) {
        tell([client], 'notifyclientleftview', { clid: client.id, reasonid: Reason.serverShutdown })
      }
      await Promise.all([...links].map((link) => link.end()))
      for (const socket of sockets) socket.destroy()
      await Promise.all([ended, world.transfers.close()])
      stopMeasuring()
      for (const { removal } of world.channels.values()) clearTimeout(removal)
      await stopKeeping()
    },
  }
}
