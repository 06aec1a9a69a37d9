import { type MouseEvent, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { Picture } from '../pictures/Picture.tsx'
import { useShownTab } from '../store/client-store.ts'
import { loadsByItself } from './image-urls.ts'

/** An image that somebody else chose. Where it comes from learns who looks at it, so that people may have to ask for it. */
export function ForeignImage({ src, onEnlarge }: { src: string; onEnlarge?(): void }) {
  const t = useT()
  const tab = useShownTab()
  const [isAsked, setAsked] = useState(false)
  const [isShown, setShown] = useState(() => loadsByItself(src))

  function load(event: MouseEvent) {
    // It may stand in a link.
    event.preventDefault()
    event.stopPropagation()
    setAsked(true)
    setShown(true)
  }

  if (!isShown)
    return (
      <button type="button" className="load-image" title={src} onClick={load}>
        {t('chat.image.load')}
      </button>
    )
  // It never waits until it comes into view: by what a theme moves there, its owner could learn what people type.
  const image = (
    <Picture
      className="foreign-image"
      address={src}
      connectionId={tab.connectionId}
      longest={320}
      hasWords
      mayBeLarge
      isAsked={isAsked}
      // On a better line it may come.
      onError={() => setShown(false)}
    />
  )
  if (!onEnlarge) return image
  return (
    <button type="button" className="quiet" aria-label={t('chat.image.openPreview')} onClick={onEnlarge}>
      {image}
    </button>
  )
}
