import { Reason } from './client-rows.ts'
import { removeClient } from './clients.ts'
import { permissionOf } from './permissions.ts'
import type { World } from './world.ts'

/** Takes those off the server who have done nothing for longer than they may. Returns how to stop. */
export function sendIdleAway(world: World): () => void {
  const timer = setInterval(() => {
    const now = performance.now()
    for (const client of world.clients.values()) {
      const seconds = client.link ? permissionOf(world, client, 'i_client_max_idletime') : 0
      if (seconds > 0 && now - client.lastActiveAt > seconds * 1000)
        removeClient(world, client, { reason: Reason.serverKick, message: 'idle for too long' })
    }
  }, 1000)
  return () => clearInterval(timer)
}
