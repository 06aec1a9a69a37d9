import { WATCH_TOGETHER_POPOUT_FRAME } from '@brondal/shared/video/popout-frames.ts'
import { useFilm } from './film.ts'

/** One that is open already comes forward. */
export function openWatchTogether(): void {
  if (useFilm.getState().isOpen) window.open('', WATCH_TOGETHER_POPOUT_FRAME)?.focus()
  else useFilm.setState({ isOpen: true })
}
