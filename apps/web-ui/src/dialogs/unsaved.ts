import { useEffect } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'

const note = (isUnsaved: boolean) => brondalInvoke('app.noteUnsaved', isUnsaved).catch(() => {})

/** Whatever would close this window, or show something else in it, asks before people lose what they have begun. */
export function useUnsaved(isUnsaved: boolean): void {
  useEffect(() => {
    note(isUnsaved)
    return () => void note(false)
  }, [isUnsaved])
}

/** For people who have saved, or said that they don't want to. */
export async function closeWithoutQuestion(): Promise<void> {
  await note(false)
  window.close()
}
