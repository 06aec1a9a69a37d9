/*
 * Draws the last broadcast error with a button to close it, and the preview of own broadcasts
 * while the info panel has no slot. The two come from separate stores, so either can be seen
 * without the other.
 */
import { lazy, Suspense } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { showError, useOwnBroadcasts } from './broadcasts.ts'
import './own-broadcasts.css'

/**
 * React's lazy wants a default export, but this component is exported by name. Its code is loaded
 * when it is first drawn.
 */
const OwnPreview = lazy(async () => ({
  default: (await import('./OwnPreview.tsx')).OwnPreview,
}))

/** What went wrong with own broadcasts, and what others see of people while the info panel doesn't show it. */
export function OwnBroadcasts() {
  const t = useT()
  const error = useOwnBroadcasts((state) => state.error)
  // As the selector itself gives null, changes to the broadcast redraw nothing here while the slot
  // exists.
  const own = useInfoVideoDock((dock) => (dock.slot ? null : dock.own))
  return (
    <>
      {error && (
        <div className="broadcast-error">
          <ErrorMessage>{error}</ErrorMessage>
          <button
            type="button"
            className="quiet"
            aria-label={t('common.close')}
            title={t('common.close')}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => showError('')}
          >
            ×
          </button>
        </div>
      )}
      {own && (
        <Suspense>
          <OwnPreview own={own} />
        </Suspense>
      )}
    </>
  )
}
