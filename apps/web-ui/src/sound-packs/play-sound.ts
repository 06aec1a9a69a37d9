import { brondalInvoke } from '../bridge/brondal.ts'
import { readSetting } from '../settings/settings.ts'

/** What sounds can be for. The file of each has its name. */
type SoundKey = 'sound.test'

/** Plays a sound of the chosen pack, as loud as people want those. Fails when nothing can be heard. */
export async function playSound(key: SoundKey): Promise<void> {
  const volume = readSetting('brondal.settings.audio.soundpackVolume') / 100
  await brondalInvoke('voice.playLocalSound', { packId: 'speech', file: `${key}.wav`, volume })
}
