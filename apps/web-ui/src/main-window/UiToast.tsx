import { useClientStore } from '../store/client-store.ts'
import './ui-toast.css'

/** One line of good or bad news, which goes by itself. */
export function UiToast() {
  const text = useClientStore((state) => state.uiToast)
  // It is there before its text, or screen readers would not read that.
  return <output className="toast">{text}</output>
}
