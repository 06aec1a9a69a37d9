import { type ReactNode, useState } from 'react'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'

/** One extension, here or online. `children` are its buttons. */
export function ExtensionRow({
  imageUrl,
  icon,
  name,
  line,
  progress,
  isActive = false,
  children,
}: {
  imageUrl?: string
  icon: string
  name: string
  line: string
  /** From 0 to 1, while it is downloaded. */
  progress?: number
  isActive?: boolean
  children: ReactNode
}) {
  const [lostImage, setLostImage] = useState<string>()
  return (
    <li className="extension" data-active={isActive || undefined}>
      {imageUrl && imageUrl !== lostImage ? (
        <img src={imageUrl} alt="" onError={() => setLostImage(imageUrl)} />
      ) : (
        <SpriteIcon id={icon} size={24} />
      )}
      <div>
        <strong>{name}</strong>
        <small className="muted">{line}</small>
        {progress !== undefined && (
          <progress max={100} value={Math.round(progress * 100)} aria-label={name} />
        )}
      </div>
      {children}
    </li>
  )
}
