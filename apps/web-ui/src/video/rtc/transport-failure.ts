const DISCONNECTED_GRACE_MS = 8000
const COOLDOWN_MS = 10_000

/** Notices connections that are lost and don't come back. Two in a row are handled with some time between them. */
export function createTransportWatch(onFailure: () => void) {
  let lastFailureAt = Number.NEGATIVE_INFINITY

  return (connection: RTCPeerConnection, signal: AbortSignal): void => {
    let grace: ReturnType<typeof setTimeout> | undefined
    let cooldown: ReturnType<typeof setTimeout> | undefined

    function fail() {
      const wait = lastFailureAt + COOLDOWN_MS - performance.now()
      if (wait > 0) {
        cooldown ??= setTimeout(() => {
          cooldown = undefined
          if (['failed', 'disconnected'].includes(connection.connectionState)) fail()
        }, wait)
        return
      }
      lastFailureAt = performance.now()
      onFailure()
    }

    function follow() {
      const { connectionState } = connection
      if (connectionState === 'failed') fail()
      if (connectionState === 'disconnected') {
        grace ??= setTimeout(fail, DISCONNECTED_GRACE_MS)
      } else {
        clearTimeout(grace)
        grace = undefined
      }
    }

    connection.addEventListener('connectionstatechange', follow, { signal })
    signal.addEventListener('abort', () => {
      clearTimeout(grace)
      clearTimeout(cooldown)
    })
  }
}
