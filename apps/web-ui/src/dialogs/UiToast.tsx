import { useLayoutEffect, useRef } from 'react'
import { useClientStore } from '../store/client-store.ts'
import './ui-toast.css'

/** One line of good or bad news, which goes by itself. */
export function UiToast() {
  const text = useClientStore((state) => state.uiToast)
  const output = useRef<HTMLOutputElement>(null)

  // It is there before its text, or screen readers would not read that. Only a dialog would cover it.
  useLayoutEffect(() => {
    if (text !== null && !document.querySelector('dialog[open]')) return
    output.current!.hidePopover?.()
    output.current!.showPopover?.()
  }, [text])

  return (
    <output ref={output} className="toast" popover="manual">
      {text}
    </output>
  )
}
