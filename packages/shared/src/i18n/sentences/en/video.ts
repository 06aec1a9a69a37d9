import type { video as german } from '../de/video.ts'

export const video: Record<keyof typeof german, string> = {
  'video.backgroundBusy':
    'Your computer is too busy to tell you from your room. At times others see only the background.',
  'video.backgroundFailed': 'Your background cannot be hidden right now, so your camera is off. Try again.',
  'video.backgroundImageFailed': 'The background image could not be loaded.',
  'video.cameraRefused':
    'Camera stream refused (missing permissions). Check b_video_screen / b_video_camera and i_video_max_kbps (limit {limit}).{missing}',
  'video.connectionEnded': 'The video connection to the server has ended. Try again.',
  'video.descriptionFailed': 'The session description could not be processed: {reason}',
  'video.imageTooLarge': 'There is no room left for this image, so the old one stays. Choose a smaller one.',
  'video.imageUnreadable': 'The image cannot be opened. Choose another one (JPG, PNG or WebP).',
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
  'watchTogether.gone': 'This video no longer exists.',
  'watchTogether.hostLeft': '{name} has stopped watching.',
  'watchTogether.refused': 'This video can only be played on the video site itself.',
  'watchTogether.unreachable': 'The video site does not answer. Check your internet connection.',
}
