import type { soundPacks as german } from '../de/sound-packs.ts'

export const soundPacks: Record<keyof typeof german, string> = {
  'soundpack.filesMissing':
    'None of the sound files that the pack names was found. They have to be in the same folder or archive.',
  'soundpack.invalidId': 'This is no id of a sound pack',
  'soundpack.noSounds':
    'The sound pack has no sound for any event. Name the files after their events, such as “user.joined.wav”.',
  'soundpack.noSoundsYet': 'This pack has no sounds yet. Add files (.wav) or a settings.ini.',
  'soundpack.notAPack': 'This is no sound pack (it has no settings.ini, pack.json or .wav files)',
  'soundpack.notFound': 'Sound pack not found',
  'soundpack.notSaved': 'The sound pack cannot be saved ({reason}). Check whether the disk has room left.',
  'soundpack.pathMissing': 'This file or folder is gone',
  'soundpack.unsupported':
    'This format cannot be imported. Choose a ZIP, settings.ini, pack.json or a WAV file.',

  'sounds.nothingInPack': '“{pack}” has no sound for this.',
  'sounds.speakersMuted': 'Your speakers are muted.',
  'sounds.volumeOff': 'The sound pack volume is 0 (Settings → Playback).',
}
