import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { Picture } from '../pictures/Picture.tsx'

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
  const row = useRef<HTMLLIElement>(null)
  useNextRow(row)
  return (
    <li ref={row} className="extension" data-active={isActive || undefined}>
      <ExtensionPicture key={imageUrl} imageUrl={imageUrl} icon={icon} />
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

/** The keyboard goes on at the next row when this one is uninstalled. */
function useNextRow(row: RefObject<HTMLLIElement | null>) {
  useLayoutEffect(() => {
    const element = row.current!
    return () => {
      const next = element.nextElementSibling ?? element.previousElementSibling
      if (element.contains(document.activeElement))
        next?.querySelector<HTMLElement>('button:last-of-type')?.focus()
    }
  }, [row])
}

/** The icon stands in for an image that isn't there. */
function ExtensionPicture({ imageUrl, icon }: { imageUrl?: string; icon: string }) {
  const [isLost, setIsLost] = useState(false)
  return imageUrl && !isLost ? (
    <Picture address={imageUrl} longest={64} isKept onError={() => setIsLost(true)} />
  ) : (
    <SpriteIcon id={icon} size={24} />
  )
}
