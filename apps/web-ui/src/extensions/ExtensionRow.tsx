import { type ReactNode, useState } from 'react'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'

/** One extension, here or online. `children` are its buttons. */
export function ExtensionRow({
  imageUrl,
  icon,
  name,
  line,
  notes = [],
  progress,
  isActive = false,
  children,
}: {
  imageUrl?: string
  icon: string
  name: string
  line: string
  notes?: readonly string[]
  /** From 0 to 1, while it is downloaded. */
  progress?: number
  isActive?: boolean
  children: ReactNode
}) {
  return (
    <li className="extension" data-active={isActive || undefined}>
      <Picture key={imageUrl} imageUrl={imageUrl} icon={icon} />
      <div>
        <strong>{name}</strong>
        <small className="muted">{line}</small>
        {notes.map((note) => (
          <small key={note}>{note}</small>
        ))}
        {progress !== undefined && (
          <progress max={100} value={Math.round(progress * 100)} aria-label={name} />
        )}
      </div>
      {children}
    </li>
  )
}

/** The icon stands in for an image that isn't there. */
function Picture({ imageUrl, icon }: { imageUrl?: string; icon: string }) {
  const [isLost, setIsLost] = useState(false)
  return imageUrl && !isLost ? (
    <img src={imageUrl} alt="" onError={() => setIsLost(true)} />
  ) : (
    <SpriteIcon id={icon} size={24} />
  )
}
