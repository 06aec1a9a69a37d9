import { brondalInvoke } from '../../bridge/brondal.ts'

/** What the standard has, and the types of the pages do not know yet. */
type SoundRequest = DisplayMediaStreamOptions & {
  systemAudio: 'include'
  audio: MediaTrackConstraints & { restrictOwnAudio: boolean }
}

const REQUEST: SoundRequest = {
  video: true,
  audio: {
    ...{ echoCancellation: false, noiseSuppression: false, autoGainControl: false },
    restrictOwnAudio: true,
  },
  systemAudio: 'include',
}

/**
 * All that the speakers play, as Chromium records it on some systems. It leaves out only what its own pages play, so the
 * voices of the channel come along. Sound is given with a picture, which nobody needs here.
 */
export async function captureChromiumLoopback(videoSourceId: string): Promise<MediaStreamTrack | undefined> {
  const prefer = (sourceId: string, isWanted: boolean) =>
    brondalInvoke('media.setPreferredSource', { sourceId, includeAudio: isWanted, loopbackOnly: isWanted })
  try {
    await prefer(videoSourceId, true)
    const stream = await navigator.mediaDevices.getDisplayMedia(REQUEST)
    for (const track of stream.getVideoTracks()) track.stop()
    return stream.getAudioTracks()[0]
  } finally {
    await prefer('', false).catch(() => {})
  }
}
