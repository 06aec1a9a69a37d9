import type { ChildProcess } from 'node:child_process'
import { type Answer, type Call, createCalls, type FarEnd } from '@brondal/threads/calls.ts'

/** Connects a process with the one that has forked it, as `connectPort` does two threads. */
export function connectProcess<Listener>(
  other: ChildProcess | NodeJS.Process,
  listener: object,
): FarEnd<Listener> {
  const calls = createCalls<Listener>((message) => void (other.connected && other.send!(message)), listener)
  other.on('message', (message) => calls.hear(message as Call | Answer))
  other.on('disconnect', calls.end)
  return calls.farEnd
}
