const READ_AHEAD = 64 * 1024
/** After a gap in the connection, so that the next one does not follow at once. */
const ENOUGH_TO_GO_ON = 16 * 1024

/** Has the bytes that `read` brings at hand before they are needed. Its last answer is null. */
export function createReadAhead(read: () => Promise<Uint8Array | null>) {
  const pieces: Uint8Array[] = []
  let waitingBytes = 0
  let isReading = false
  let isComplete = false
  let isGap = true
  readOn()

  return {
    take(mostBytes: number): Uint8Array | 'waits' | 'has ended' {
      readOn()
      const [piece] = pieces
      if (!piece && isComplete) return 'has ended'
      if (!piece || (isGap && !isComplete && waitingBytes < ENOUGH_TO_GO_ON)) {
        isGap = true
        return 'waits'
      }
      isGap = false
      const taken = piece.subarray(0, mostBytes)
      if (taken.length < piece.length) pieces[0] = piece.subarray(mostBytes)
      else pieces.shift()
      waitingBytes -= taken.length
      return taken
    },
  }

  function readOn(): void {
    if (isReading || isComplete || waitingBytes > READ_AHEAD) return
    isReading = true
    void read().then((piece) => {
      isReading = false
      if (piece) pieces.push(piece)
      else isComplete = true
      waitingBytes += piece?.length ?? 0
      readOn()
    })
  }
}
