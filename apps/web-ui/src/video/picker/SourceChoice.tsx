/*
 * Shows the sources as cards with one radio group, either in one plain list or split into tabs for
 * screens and windows. The parent owns the chosen id; only the tab is kept here. Changing the tab
 * can also change the choice, so that the chosen card is among those on view.
 */
import { isAnySource } from '@brondal/shared/video/any-source.ts'
import type { MediaSource } from '@brondal/shared/video/records.ts'
import { useEffect, useId, useRef, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { TabbedPanel } from '../../tabs/TabbedPanel.tsx'
import { SourceCard } from './SourceCard.tsx'

type Kind = 'screen' | 'window'

/** The screens, and the windows behind a tab of their own. */
export function SourceChoice({
  sources,
  chosenId,
  onChoose,
}: {
  sources: MediaSource[]
  chosenId: string
  onChoose(id: string): void
}) {
  const t = useT()
  const group = useId()
  // With nothing chosen, `find` gives undefined and `kindOf` answers 'screen', so the screens are
  // the starting tab.
  const [kind, setKind] = useState<Kind>(() => kindOf(sources.find(({ id }) => id === chosenId)))
  const frame = useRef<HTMLDivElement>(null)
  // The dialog opens before they are there. By keyboard, people go on from the chosen one.
  useEffect(() => frame.current?.querySelector<HTMLElement>(':checked')?.focus(), [])

  const ofKind = (kind: Kind) => sources.filter((source) => kindOf(source) === kind)
  const cards = (shown: MediaSource[]) => (
    <div className="source-cards" role="radiogroup" aria-label={t('screenShare.sourceTypeAria')}>
      {shown.map((source) => (
        <SourceCard
          key={source.id}
          source={source}
          group={group}
          isChosen={source.id === chosenId}
          onChoose={onChoose}
        />
      ))}
    </div>
  )

  // This return comes before the tabs because `offered[0]!` further down needs at least one
  // source.
  if (sources.length === 0) return <p className="muted">{t('screenShare.noScreenSources')}</p>
  // What exactly, people choose in the system's own dialog.
  if (sources.every(({ id }) => isAnySource(id))) return <div ref={frame}>{cards(sources)}</div>

  const tabs = [
    { id: 'screen', title: t('screenShare.fullScreen') },
    { id: 'window', title: t('screenShare.applications') },
  ] as const
  const offered = tabs.filter(({ id }) => ofKind(id).length > 0)
  // If the last window closes while its tab is open, the other tab is shown instead. `kind` stays
  // as it was, so the window tab returns once there are windows again.
  const shown = offered.some(({ id }) => id === kind) ? kind : offered[0]!.id

  function show(next: Kind) {
    setKind(next)
    const there = ofKind(next)
    // A choice already in this tab is left alone; otherwise its first card is taken. `there[0]`
    // exists because only tabs with sources are offered.
    if (!there.some(({ id }) => id === chosenId)) onChoose(there[0]!.id)
  }

  return (
    <div ref={frame}>
      <TabbedPanel label={t('screenShare.sourceTypeAria')} tabs={offered} shown={shown} onShow={show}>
        {cards(ofKind(shown))}
      </TabbedPanel>
    </div>
  )
}

/**
 * Whatever is not a window counts as a screen, undefined included, so each source lands in exactly
 * one tab.
 */
const kindOf = (source: MediaSource | undefined): Kind => (source?.kind === 'window' ? 'window' : 'screen')
