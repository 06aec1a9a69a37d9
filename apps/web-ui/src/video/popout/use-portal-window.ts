import { POPOUT_SIZES, type PopoutFrame } from '@brondal/shared/video/popout-frames.ts'
import { useEffect, useEffectEvent, useState } from 'react'
import { followPopoutKeys } from '../../hotkeys/talk-key.ts'
import { addIconSheet } from '../../icons/icon-sheet.ts'
import { mirrorDocument } from './mirror-document.ts'

const LOOKS_EVERY_MS = 1000

/**
 * A window of its own into which this page draws: give the answer to `createPortal`. It is null while there is none. The
 * main process knows it by `frameName`. `onClosed` tells that people have closed it, or that it did not open.
 *
 * What is drawn there goes on using this page's state. Keys, sizes and full screen belong to the `ownerDocument` of each
 * element, though, and not to `window` and `document`.
 */
export function usePortalWindow(
  frameName: PopoutFrame,
  isOpen: boolean,
  onClosed: () => void,
  title: string,
): HTMLElement | null {
  const [root, setRoot] = useState<HTMLElement | null>(null)
  const tellClosed = useEffectEvent(onClosed)

  useEffect(() => {
    if (!isOpen) return
    const child = window.open('', frameName, inTheMiddle(frameName))
    if (!child) return tellClosed()
    const stopMirroring = mirrorDocument(document, child.document)
    addIconSheet(child.document)
    followPopoutKeys(child)
    const created = child.document.createElement('div')
    created.id = 'root'
    child.document.body.append(created)
    setRoot(created)

    const end = () => {
      clearInterval(looking)
      child.removeEventListener('pagehide', closedByPeople)
      stopMirroring()
      setRoot(null)
    }
    const closedByPeople = () => {
      end()
      tellClosed()
    }
    child.addEventListener('pagehide', closedByPeople)
    // One that crashes or is ended from outside says nothing.
    const looking = setInterval(() => child.closed && closedByPeople(), LOOKS_EVERY_MS)
    return () => {
      end()
      child.close()
    }
  }, [frameName, isOpen])

  useEffect(() => {
    if (root) root.ownerDocument.title = title
  }, [root, title])
  return root
}

/** Where the main process would have to bring it otherwise, before the eyes of people. */
function inTheMiddle(frameName: PopoutFrame): string {
  const { width, height } = POPOUT_SIZES[frameName]
  const left = Math.round((screen.availWidth - width) / 2)
  const top = Math.round((screen.availHeight - height) / 2)
  return `width=${width},height=${height},left=${left},top=${top}`
}
