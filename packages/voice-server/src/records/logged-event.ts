import type { Properties } from './properties.ts'

export type LoggedEvent = {
  /** In milliseconds. No two have the same: people read on from the oldest that they have. */
  timestamp: number
  action: string
  invokerName: string
  invokerId: number
  details: Properties
}
