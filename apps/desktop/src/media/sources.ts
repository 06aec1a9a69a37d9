/*
 * Lists what can be shared and passes a page's choice on to the capturer. Where the application
 * cannot choose a source itself, the list has one general entry for each kind, otherwise the
 * actual screens and windows. Requests that overlap share one listing.
 */
import { ANY_SCREEN, ANY_WINDOW } from '@brondal/shared/video/any-source.ts'
import type { MediaSource } from '@brondal/shared/video/records.ts'
import { desktopCapturer } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'
import type { ServerRequestHandlers } from '../session/subject.ts'

const THUMBNAIL_SIZE = { width: 480, height: 270 }

let listing: Promise<MediaSource[]> | undefined

/** The screens and windows that people can share. */
export const sources = {
  /** Whoever asks meanwhile gets the same list. */
  'media.listSources': ({ thumbnails }) => {
    listing ??= listSources(thumbnails).finally(() => {
      // Cleared after success and failure alike, so the next request looks again and gets no old
      // list or old error.
      listing = undefined
    })
    return listing
  },
  'media.setPreferredSource': async ({ sourceId }, { window }) => {
    if (window) await desktopCapturer.setNextSource(window, sourceId)
    return { ok: true }
  },
} satisfies ServerRequestHandlers

async function listSources(thumbnails: boolean): Promise<MediaSource[]> {
  // What exactly, people choose in the system's own dialog.
  if (!desktopCapturer.canChoose()) {
    const kinds = await desktopCapturer.getKinds()
    return kinds.map((kind) =>
      kind === 'screen'
        ? { id: ANY_SCREEN, label: t('screenShare.screenLabel'), kind }
        : { id: ANY_WINDOW, label: t('video.window'), kind },
    )
  }
  const listed = await desktopCapturer.getSources({
    thumbnailSize: thumbnails ? THUMBNAIL_SIZE : { width: 0, height: 0 },
    fetchWindowIcons: true,
  })
  const screens = listed.filter(({ id }) => id.startsWith('screen:'))
  return listed.map(({ id, name, thumbnail, appIcon }) => {
    // The place among the screens alone, or -1 for a window. Two screens get the numbers 1 and 2
    // after the label, while a single screen goes without a number.
    const screen = screens.findIndex((screen) => screen.id === id)
    const isOneOfMany = screen !== -1 && screens.length > 1
    const screenName = t('screenShare.screenLabel') + (isOneOfMany ? ` ${screen + 1}` : '')
    return {
      id,
      label: screen === -1 ? name : screenName,
      kind: screen === -1 ? 'window' : 'screen',
      ...(thumbnail && { thumbnail }),
      ...(appIcon && { icon: appIcon }),
    }
  })
}
