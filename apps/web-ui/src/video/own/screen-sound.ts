import { t } from '../../i18n/language.ts'
import { writeSetting } from '../../settings/settings.ts'
import { captureSystemLoopbackTrack } from '../capture/computer-sound.ts'
import { type Broadcast, changeBroadcast, findBroadcast, showError } from './broadcasts.ts'
import { change } from './change.ts'

/** Lets the sound of the computer go along with the running screen, or leaves it out again. */
export async function toggleScreenSound(): Promise<void> {
  const broadcast = findBroadcast('screen')
  if (!broadcast?.source) return
  const isOn = !hasSound(broadcast)
  if (isOn) writeSetting('brondal.settings.screenShare.includeAudio', true)
  await change(broadcast, (isWanted) => changeSound(broadcast, isOn, isWanted))
}

/** Without sound, the picture goes on alone. */
export async function changeSound(
  broadcast: Broadcast,
  isOn: boolean,
  isWanted: () => boolean,
): Promise<void> {
  if (isOn && hasSound(broadcast)) return
  broadcast.sound?.stop()
  changeBroadcast(broadcast, { sound: null })
  if (!isOn) return
  const sound = await captureSystemLoopbackTrack(broadcast.source!.chosen!.sourceId)
  if (!isWanted()) return sound?.stop()
  if (!sound) return showError(t('screenShare.error.audioUnavailable'))
  changeBroadcast(broadcast, { sound })
  sound.addEventListener('ended', () => broadcast.sound === sound && goOnSilently(broadcast))
}

/** The computer gives no sound any more. */
async function goOnSilently(broadcast: Broadcast): Promise<void> {
  await change(broadcast, (isWanted) => changeSound(broadcast, false, isWanted))
  showError(t('screenShare.error.audioUnavailable'))
}

const hasSound = ({ sound }: Broadcast) => sound?.readyState === 'live'
