import { isRtcNotOwnerError } from '@brondal/shared/errors/error-codes.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../../i18n/language.ts'
import { type Broadcast, changeBroadcast, showError } from './broadcasts.ts'
import { publish } from './publish.ts'
import { recoverMicrophone, stopBroadcast } from './stop.ts'

/**
 * Brings a broadcast another source or sound. The newest change counts: an older one that still waits asks `isWanted`,
 * and lets go of what it has captured.
 */
export async function change(
  broadcast: Broadcast,
  capture: (isWanted: () => boolean) => Promise<void>,
): Promise<void> {
  const thisChange = {}
  const isWanted = () => broadcast.change === thisChange && !broadcast.ending.signal.aborted
  let isCaptured = false
  showError('')
  changeBroadcast(broadcast, { change: thisChange })
  try {
    await capture(isWanted)
    isCaptured = true
    if (isWanted()) await publish([broadcast])
  } catch (error) {
    if (isWanted()) {
      showError(isRtcNotOwnerError(error) ? t('screenShare.error.rtcNotOwner') : errorText(error))
      // Without another source, people go on seeing the one before.
      if (isCaptured || !broadcast.source) stopBroadcast(broadcast)
    }
  }
  if (!isWanted()) return
  changeBroadcast(broadcast, { change: null })
  if (broadcast.mode === 'screen') recoverMicrophone()
}
