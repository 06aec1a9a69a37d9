import type { sounds as german } from '../de/sounds.ts'

export const sounds: Record<keyof typeof german, string> = {
  'recording.discard': 'Discard the recording? It will be lost.',
  'recording.discardIt': 'Discard',
  'recording.notSaved':
    '“{path}” could not be saved ({reason}). The recording is still there: choose a folder that you may write to and that has enough room.',
  'sounds.away': 'You are away, so nobody gets sounds from you',
  'sounds.bitDepthUnsupported': 'This WAV file has {bits} bits per sample, which cannot be played',
  'sounds.channelsUnsupported': 'This WAV file has {channels} channels, which cannot be played',
  'sounds.codecUnsupported': 'This WAV file is packed (format {code}). Save it as PCM or float.',
  'sounds.fileMissing': 'Sound file not found',
  'sounds.fileUnreadable': 'The sound file cannot be read ({reason})',
  'sounds.formatMissing': 'This WAV file has no format or no sound',
  'sounds.formatTooShort': 'The format of this WAV file is damaged',
  'sounds.incomplete': 'The WAV file is incomplete. Save or download it again.',
  'sounds.microphoneMuted': 'Your microphone is muted, so nobody gets sounds from you',
  'sounds.microphoneNotReady': 'The microphone is not ready',
  'sounds.nativeVoiceNotReady': 'Native voice is not ready',
  'sounds.nativeVoiceOff': 'Native voice is off',
  'sounds.notWav': 'This is no WAV file',
  'sounds.pathMissing': 'No sound file was named',
  'sounds.playbackNotReady': 'Native playback is not ready',
  'sounds.playbackUnavailable': 'Native playback is unavailable',
  'sounds.recordingFull':
    'The recording is full: it holds 30 minutes and no more. Save it and start a new one.',
  'sounds.recordingUnavailable': 'Native voice unavailable for recording',
  'sounds.sampleRateUnsupported':
    'This WAV file has {rate} samples per second. 8,000 to 192,000 can be played.',
  'sounds.unplayable': 'This file cannot be played. WAV, MP3 and Ogg Vorbis can.',
}
