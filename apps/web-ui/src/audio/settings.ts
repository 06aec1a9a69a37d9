import { flag, json, record, text } from '../settings/kinds.ts'
import { defaultAudioProfiles, readAudioProfiles } from './audio-profile.ts'
import { readClientAudio } from './client-volume.ts'
import { AUDIO_SETTINGS } from './stored-audio.ts'

export const SOUND_SETTINGS = {
  ...AUDIO_SETTINGS,
  'brondal.settings.audio.browserOutputSinkId': text(),
  // Most people without a headset would hear a howl.
  'brondal.settings.audio.micTestMonitor': flag(false),
  'brondal.settings.clientAudio.*': record(readClientAudio),
  'brondal.audioProfiles': json(defaultAudioProfiles(), readAudioProfiles),
  'brondal.audioProfile.active': text('ptt'),
}
