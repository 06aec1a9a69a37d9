import type { ReactNode } from 'react'

/** What has failed, in words. It takes no place as long as nothing has. */
export function ErrorMessage({ children }: { children: ReactNode }) {
  if (!children) return null
  return (
    <p className="error selectable" role="alert">
      {children}
    </p>
  )
}
