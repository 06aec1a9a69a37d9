import { lazy, Suspense } from 'react'
import { useClientStore } from '../store/client-store.ts'

const PageVoice = lazy(() => import('./PageVoice.tsx'))

/** Speaks and listens in this page wherever the main process has no voice engine. It belongs into the main window. */
export function VoiceSession() {
  const isNeeded = useClientStore(
    ({ voiceState, connections }) =>
      !voiceState.nativeVoice && connections.some(({ state }) => state === 'connected'),
  )
  return (
    isNeeded && (
      <Suspense>
        <PageVoice />
      </Suspense>
    )
  )
}
