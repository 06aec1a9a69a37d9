import { type ReactNode, type SyntheticEvent, useRef, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { toggleFullscreen, useFullscreen } from './fullscreen.ts'
import './tile.css'

/** From the last move of the mouse until nothing lies over the picture any more. */
const CALM_AFTER_MS = 2500
/** A second click within this time makes a double click. */
const DOUBLE_CLICK_MS = 250

/** A picture with what can be done to it, which comes with the mouse or the keyboard and goes again by itself. */
export function Tile({
  name,
  details,
  className = '',
  isHidden,
  isShowing,
  picture,
  controls,
  offer,
  onChoose,
}: {
  name: string
  details?: ReactNode
  className?: string
  isHidden?: boolean
  /** Whether there is a picture that could fill the screen. */
  isShowing: boolean
  picture: ReactNode
  controls: ReactNode
  /** Stays in view, unlike the controls. */
  offer?: ReactNode
  /** By a click, or the enter key. */
  onChoose?(): void
}) {
  const t = useT()
  const [tile, setTile] = useState<HTMLElement | null>(null)
  const isFullscreen = useFullscreen(tile)
  const calming = useRef<ReturnType<typeof setTimeout>>(undefined)
  const choosing = useRef<ReturnType<typeof setTimeout>>(undefined)

  function wake() {
    clearTimeout(calming.current)
    tile!.dataset.awake = ''
    calming.current = setTimeout(calm, CALM_AFTER_MS)
  }
  function calm() {
    clearTimeout(calming.current)
    delete tile?.dataset.awake
  }
  const isMeant = ({ target }: SyntheticEvent) => !(target as Element).closest('button, input')

  return (
    <figure
      ref={setTile}
      aria-label={name}
      className={`tile ${className}`}
      hidden={isHidden}
      tabIndex={onChoose ? 0 : undefined}
      // By the mouse it takes no keyboard from the chat.
      onMouseDown={(event) => (event.target as Element).closest('input') || event.preventDefault()}
      onPointerMove={wake}
      onPointerLeave={calm}
      onClick={(event) => {
        clearTimeout(choosing.current)
        // The first of two clicks would move the picture away from under the second one.
        if (onChoose && isMeant(event) && event.detail === 1 && !isFullscreen)
          choosing.current = setTimeout(onChoose, DOUBLE_CLICK_MS)
      }}
      onDoubleClick={(event) => isShowing && isMeant(event) && toggleFullscreen(tile!)}
      onKeyDown={({ key, target }) => key === 'Enter' && target === tile && onChoose?.()}
    >
      {picture}
      <div className="tile-controls">
        {isShowing && (
          <TileButton
            icon="client-fullscreen"
            title={t(isFullscreen ? 'channelVideo.exitFullscreen' : 'channelVideo.fullscreen')}
            isOn={isFullscreen}
            onClick={() => toggleFullscreen(tile!)}
          />
        )}
        {controls}
      </div>
      <figcaption>
        <div className="tile-name">
          <span>{name}</span>
          {details}
        </div>
        {offer}
      </figcaption>
    </figure>
  )
}

export function TileButton({
  icon,
  title,
  isOn,
  disabled,
  onClick,
  children,
}: {
  icon?: string
  title: string
  isOn?: boolean
  disabled?: boolean
  onClick(): void
  children?: ReactNode
}) {
  return (
    <button
      type="button"
      className="quiet"
      title={title}
      aria-label={children ? undefined : title}
      aria-pressed={isOn}
      disabled={disabled}
      onClick={onClick}
    >
      {icon && <SpriteIcon id={icon} />}
      {children}
    </button>
  )
}
