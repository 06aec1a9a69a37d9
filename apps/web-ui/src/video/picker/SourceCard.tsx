import type { MediaSource } from '@brondal/shared/video/records.ts'

/** One screen or window, as it looks now. */
export function SourceCard({
  source: { id, label, kind, thumbnail, icon },
  group,
  isChosen,
  onChoose,
}: {
  source: MediaSource
  /** Of all cards, one is chosen. */
  group: string
  isChosen: boolean
  onChoose(id: string): void
}) {
  return (
    <label className="source-card" title={label}>
      <input type="radio" name={group} checked={isChosen} onChange={() => onChoose(id)} />
      <span className="picture">
        {thumbnail ? <img src={thumbnail} alt="" /> : <KindSymbol kind={kind} />}
      </span>
      <span className="name">
        {icon ? <img src={icon} alt="" width={16} height={16} /> : <KindSymbol kind={kind} />}
        <span>{label}</span>
      </span>
    </label>
  )
}

/** A monitor on its foot, or a window with its title bar. */
const KindSymbol = ({ kind }: Pick<MediaSource, 'kind'>) => (
  <svg className="kind" viewBox="0 0 16 16" aria-hidden="true">
    <rect x="1.5" y="2.5" width="13" height="9" rx="1" />
    <path d={kind === 'screen' ? 'M8 11.5v3M5 14.5h6' : 'M1.5 5.5h13'} />
  </svg>
)
