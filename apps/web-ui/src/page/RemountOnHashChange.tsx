import { Fragment, type ReactNode, useSyncExternalStore } from 'react'

/** For views that read their parameters once: a new fragment builds them from scratch. */
export function RemountOnHashChange({ children }: { children: ReactNode }) {
  const fragment = useSyncExternalStore(onHashChange, () => window.location.hash)
  return <Fragment key={fragment}>{children}</Fragment>
}

function onHashChange(listener: () => void) {
  window.addEventListener('hashchange', listener)
  return () => window.removeEventListener('hashchange', listener)
}
