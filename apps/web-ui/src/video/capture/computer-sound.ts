/** What this computer plays, without the voices of the channel. There is no way to it yet. */
export async function captureSystemLoopbackTrack(
  _videoSourceId: string,
): Promise<MediaStreamTrack | undefined> {
  return undefined
}
