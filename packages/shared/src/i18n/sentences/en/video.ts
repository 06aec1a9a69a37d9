import type { video as german } from '../de/video.ts'

export const video: Record<keyof typeof german, string> = {
  'video.cameraRefused':
    'Camera stream refused (missing permissions). Check b_video_screen / b_video_camera and i_video_max_kbps (limit {limit}).{missing}',
  'video.connectionEnded': 'The video connection to the server has ended. Try again.',
  'video.descriptionFailed': 'The session description could not be processed: {reason}',
  'video.limit': '{kbps} kbps',
  'video.limitUnknown': 'unknown',
  'video.missingPermission': 'Missing: {permission}.',
  'video.nobodyShares': 'Nobody is sharing anything right now.',
  'video.notConfirmed': 'The server did not confirm the video transmission.',
  'video.screenRefused':
    'Screen stream refused (missing permissions). Check b_video_screen / b_video_camera and i_video_max_kbps (limit {limit}).{missing}',
  'video.signallingBusy': 'WebRTC signalling is busy. Please try again.',
  'video.tooManyPictures': 'You cannot watch more than eight broadcasts at once. Stop one of them first.',
  'video.unlimited': 'unlimited',
  'video.window': 'Window',
}
