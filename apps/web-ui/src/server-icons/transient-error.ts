const PERMANENT = /2051|file not found|invalid file path|3331|flood|banned/i
const TRANSIENT =
  /timeout|ECONN(?:REFUSED|RESET)|ETIMEDOUT|ENOTFOUND|EHOSTUNREACH|EPIPE|incomplete|file transfer/i

/** Whether an icon that failed to load is worth another try. */
export function isTransientIconError(message = ''): boolean {
  return !message.trim() || (!PERMANENT.test(message) && TRANSIENT.test(message))
}
