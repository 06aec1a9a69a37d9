import { openInMainWindow } from '../storage/open-request.ts'

export const OPEN_WHISPER_LISTS = {
  key: 'brondal.requestOpenWhisperLists',
  event: 'brondal-open-whisper-lists',
}
export const OPEN_WHISPER_HISTORY = {
  key: 'brondal.requestOpenWhisperHistory',
  event: 'brondal-whisper-history-open',
}

/** For every window. What it opens is in the main window. */
export const requestOpenWhisperListsDialog = (): Promise<void> => openInMainWindow(OPEN_WHISPER_LISTS)
export const requestOpenWhisperHistory = (): Promise<void> => openInMainWindow(OPEN_WHISPER_HISTORY)
