import type { ReactNode } from 'react'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'

/** A button with a picture. By the mouse it takes no keyboard from the chat: people go on writing, or talk with a key. */
export function ToolbarIconButton({
  icon,
  title,
  active,
  disabled,
  className = '',
  onClick,
  children,
}: {
  /** Sprite id. */
  icon: string
  title: string
  /** Of what is switched on and off. */
  active?: boolean
  disabled?: boolean
  className?: string
  onClick(): void
  /** Takes the place of the icon. */
  children?: ReactNode
}) {
  return (
    <button
      type="button"
      className={`toolbar-button quiet ${className}`}
      title={title}
      aria-label={title}
      aria-pressed={active}
      disabled={disabled}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onClick}
    >
      {children || <SpriteIcon id={icon} size={22} />}
    </button>
  )
}
