const UNAVAILABLE = 'crashes cannot be captured on this runtime'

/** Fails, so that nobody relies on a dump that would never be written. */
export function setup_crash_handler(): never {
  throw new Error(UNAVAILABLE)
}

export function crash_handler_active(): boolean {
  return false
}

export function finalize(): void {}

/** Ends the process as a crash would, without a dump. */
export function crash(): never {
  process.abort()
}
