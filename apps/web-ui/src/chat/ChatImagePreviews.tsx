import { useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useT } from '../i18n/I18nProvider.tsx'
import { Picture } from '../pictures/Picture.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import { ForeignImage } from './ForeignImage.tsx'
import { findChatImageUrls } from './image-urls.ts'

/** The images that a line links to. */
export function ChatImagePreviews({ text, isMarkupDrawn }: { text: string; isMarkupDrawn: boolean }) {
  const [enlarged, setEnlarged] = useState<string>()
  const urls = findChatImageUrls(text, isMarkupDrawn)
  if (urls.length === 0) return null
  return (
    <div className="chat-images">
      {urls.map((url) => (
        <ForeignImage key={url} src={url} onEnlarge={() => setEnlarged(url)} />
      ))}
      {/* A line that is scrolled out of view is not drawn, whatever it contains. */}
      {enlarged &&
        createPortal(<EnlargedImage url={enlarged} onClose={() => setEnlarged(undefined)} />, document.body)}
    </div>
  )
}

function EnlargedImage({ url, onClose }: { url: string; onClose(): void }) {
  const t = useT()
  const tab = useShownTab()
  const dialog = useRef<HTMLDialogElement>(null)
  useEffect(() => {
    dialog.current!.showModal()
    // Once it has gone, people write on.
    return () => void setTimeout(useClientStore.getState().askToWrite)
  }, [])
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it as well.
    <dialog
      ref={dialog}
      className="chat-enlarged-image"
      onClose={onClose}
      onClick={({ target }) => target instanceof HTMLImageElement || onClose()}
    >
      <Picture
        address={url}
        connectionId={tab.connectionId}
        longest={1400}
        hasWords
        mayBeLarge
        isAsked
        isHere
      />
      <button type="button" aria-label={t('chat.image.closePreview')}>
        ×
      </button>
    </dialog>
  )
}
