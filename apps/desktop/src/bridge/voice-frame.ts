/** The bytes of a voice frame as a page has sent them, or none. */
export function toVoiceFrameBytes(data: Uint8Array | ArrayBuffer | null | undefined): Uint8Array {
  return new Uint8Array(data ?? [])
}
