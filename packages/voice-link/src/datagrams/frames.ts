/** The frames of a datagram, each as the stream would bring it: its type, the length of the rest, the rest. */
export function* framesIn(body: Buffer): Generator<{ type: number; body: Buffer }> {
  for (let at = 0; at + 4 <= body.length; ) {
    const end = at + 4 + body.readUIntBE(at + 1, 3)
    if (end > body.length) return
    yield { type: body[at]!, body: body.subarray(at + 4, end) }
    at = end
  }
}
