import { errorKey } from '@brondal/shared/errors/error-text.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { askTab, brondalInvoke } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { readSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { getSelectedSoundPackId } from './chosen-pack.ts'
import { allSoundPacks, findSound, resolvePack, type Sound } from './packs.ts'
import { playInPage } from './play-in-page.ts'

/** Whoever switches their speakers hears that. */
const PLAY_WHILE_DEAF_KEYS: SoundEventKey[] = ['sound.test', 'sound.muted', 'sound.activated']

/** Tells of something that has happened, as people have chosen it. Nobody waits for it, and it never fails. */
export function playSound(key: SoundEventKey): void {
  const { deafened } = useClientStore.getState().voiceState
  if ((deafened && !PLAY_WHILE_DEAF_KEYS.includes(key)) || readVolume() === 0) return
  play(key).catch((error) => console.warn('[soundpack] not played:', key, error))
}

/** People have asked for this sound. Fails with the reason why they hear nothing. */
export async function hearSound(key: SoundEventKey): Promise<void> {
  if (readVolume() === 0) throw new Error(t('sounds.volumeOff'))
  // Not every window follows the voices.
  const isDeaf = !PLAY_WHILE_DEAF_KEYS.includes(key) && (await askTab(null)('voice.getState')).deafened
  if (isDeaf) throw new Error(t('sounds.speakersMuted'))
  await play(key)
}

async function play(key: SoundEventKey): Promise<void> {
  const sound = await findChosenSound(key)
  const mayOverlap = readSetting('brondal.settings.sounds.overlap')
  try {
    await brondalInvoke('voice.playLocalSound', { ...sound, volume: readVolume(), mayOverlap })
  } catch (error) {
    // Where there is no voice engine, pages talk and listen, too.
    if (errorKey(error) !== 'sounds.playbackNotReady') throw error
    await playInPage(sound, { volume: readVolume(), mayOverlap })
  }
}

const readVolume = () => readSetting('brondal.settings.audio.soundpackVolume') / 100

async function findChosenSound(key: SoundEventKey): Promise<Sound> {
  const chosenId = getSelectedSoundPackId()
  const packs = () => allSoundPacks(useClientStore.getState().importedSoundPacks)
  const find = () => findSound(packs(), chosenId, key)
  let sound = find()
  // Another window may have imported the pack, or people have just put the file into it.
  if (sound?.packId !== chosenId) {
    await useClientStore.getState().refreshImportedSoundPacks()
    sound = find()
  }
  if (!sound) throw new Error(t('sounds.nothingInPack', { pack: resolvePack(packs(), chosenId).name }))
  return sound
}
