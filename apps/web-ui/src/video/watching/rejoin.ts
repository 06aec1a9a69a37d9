import { isVideoBroadcastGoneError } from '@brondal/shared/errors/error-codes.ts'
import { t } from '../../i18n/language.ts'
import { letRest } from './cameras.ts'
import { createTile, currentTile, setWatched, useWatching } from './state.ts'
import { showFailure, subscribe } from './watch.ts'

const REJOIN_MIN_INTERVAL_MS = 30_000

/** Brings back what people watched when its connection was lost. A line that fails again at once gets a rest. */
export function createRejoin() {
  let lastFailureAt = Number.NEGATIVE_INFINITY

  return async ({ connectionId }: { connectionId: string | null }): Promise<void> => {
    const { watched } = useWatching.getState()
    if (!watched.some(({ tab }) => tab.connectionId === connectionId)) return
    const hasJustFailed = performance.now() - lastFailureAt < REJOIN_MIN_INTERVAL_MS
    lastFailureAt = performance.now()
    if (hasJustFailed) {
      console.warn('[channel-video] transport failed again — stopped watching')
      for (const { key } of watched) letRest(key)
      setWatched([])
      showFailure(t('channelVideo.noStream'))
      return
    }

    const tiles = watched.map(createTile)
    setWatched(tiles)
    for (const tile of tiles) {
      try {
        if (currentTile(tile)) await subscribe(tile)
      } catch (error) {
        console.warn('[channel-video] re-join', tile.key, 'failed', error)
        // Nobody has asked for it just now, and whoever shares it anew is seen again.
        if (!isVideoBroadcastGoneError(error)) showFailure(error)
      }
    }
  }
}
