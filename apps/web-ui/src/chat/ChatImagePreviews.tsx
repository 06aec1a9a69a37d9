import { useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useT } from '../i18n/I18nProvider.tsx'
import { readSetting } from '../settings/settings.ts'
import { findChatImageUrls } from './image-urls.ts'

/** The images that a line links to. Without the setting for it, none is loaded before people ask for it. */
export function ChatImagePreviews({ text }: { text: string }) {
  const t = useT()
  const urls = findChatImageUrls(text)
  const [loaded, setLoaded] = useState(() =>
    readSetting('brondal.settings.chat.autoLoadImages') ? urls : [],
  )
  const [enlarged, setEnlarged] = useState<string>()
  if (urls.length === 0) return null
  return (
    <div className="chat-images">
      {urls.map((url) =>
        loaded.includes(url) ? (
          <button
            key={url}
            type="button"
            className="quiet"
            aria-label={t('chat.image.openPreview')}
            onClick={() => setEnlarged(url)}
          >
            <img src={url} alt="" loading="lazy" referrerPolicy="no-referrer" />
          </button>
        ) : (
          <button key={url} type="button" title={url} onClick={() => setLoaded([...loaded, url])}>
            {t('chat.image.load')}
          </button>
        ),
      )}
      {/* A line that is scrolled out of view is not drawn, whatever it contains. */}
      {enlarged &&
        createPortal(<EnlargedImage url={enlarged} onClose={() => setEnlarged(undefined)} />, document.body)}
    </div>
  )
}

function EnlargedImage({ url, onClose }: { url: string; onClose(): void }) {
  const t = useT()
  const dialog = useRef<HTMLDialogElement>(null)
  useEffect(() => dialog.current!.showModal(), [])
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it as well.
    <dialog
      ref={dialog}
      className="chat-enlarged-image"
      onClose={onClose}
      onClick={({ target }) => target instanceof HTMLImageElement || onClose()}
    >
      <img src={url} alt="" referrerPolicy="no-referrer" />
      <button type="button" aria-label={t('chat.image.closePreview')}>
        ×
      </button>
    </dialog>
  )
}
