import type { ReactNode } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'

/** Opens in the system's own browser or mail program. */
export function ExternalLink({ address, children }: { address: string; children: ReactNode }) {
  return (
    <a
      href={address}
      onClick={(event) => {
        event.preventDefault()
        brondalInvoke('app.openExternal', address).catch(() => {})
      }}
    >
      {children}
    </a>
  )
}
