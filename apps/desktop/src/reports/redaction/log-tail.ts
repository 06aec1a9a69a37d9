export const MAX_LOG_BYTES = 10 * 1024 * 1024
const MARKER = Buffer.from('[log shortened: only the end of this session is included]\n')

/** A log as it is sent: of a long one, the end tells what has gone wrong. */
export function keepLogTail(text: string): Buffer {
  const whole = Buffer.from(text)
  if (whole.length <= MAX_LOG_BYTES) return whole
  const tail = whole.subarray(whole.length - MAX_LOG_BYTES + MARKER.length)
  return Buffer.concat([MARKER, tail.subarray(tail.indexOf('\n') + 1)])
}
