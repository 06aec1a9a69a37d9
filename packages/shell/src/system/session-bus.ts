import type { Socket } from 'node:net'
import type { MessageBus } from 'dbus-native'

const ANSWER_WITHIN_MS = 5_000

/** Connects to where the programs of a Linux desktop talk to each other. A missing one shows with the first call. */
export async function connectToSessionBus(): Promise<MessageBus> {
  // Loaded with the first use: a start has no time for it.
  const { sessionBus } = await import('dbus-native')
  const bus = sessionBus({ timeout: ANSWER_WITHIN_MS })
  // The windows keep the application alive, not this connection.
  ;(bus.connection.stream as Socket).unref()
  // Whoever waits for an answer hears of it. Without a listener, it would end the application.
  bus.connection.on('error', () => {})
  return bus
}
