/** One icon of the sheet, such as "client-player_on". With a title it has a tooltip and a name, else it is decoration. */
export function SpriteIcon({ id, size = 16, title }: { id: string; size?: number; title?: string }) {
  return (
    <svg
      className="icon"
      width={size}
      height={size}
      role={title ? 'img' : undefined}
      aria-label={title}
      aria-hidden={title ? undefined : true}
    >
      {title && <title>{title}</title>}
      <use href={`#${id}`} />
    </svg>
  )
}
