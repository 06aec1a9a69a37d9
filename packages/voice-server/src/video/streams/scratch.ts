const MOST_BYTES = 1600

/** All packets are written here, one after the other: whoever sends one copies it at once. */
export const scratch = Buffer.allocUnsafeSlow(MOST_BYTES)

const views: Buffer[] = []

/** The packet that has just been written. */
export function written(bytes: number): Buffer {
  const view = views[bytes] ?? scratch.subarray(0, bytes)
  views[bytes] = view
  return view
}
