import type { SpatialClientEntry } from '@brondal/shared/spatial-voice/records.ts'
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'

/** From the middle to each side. */
const HALF = 10
const STEP = 0.5
const KEYS: Record<string, [x: number, z: number]> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
}

type Place = { clientId: number; uiX: number; uiZ: number }

/** People around us. A press takes whoever is under it, or puts the selected one there. */
export function Grid({
  people,
  selectedId,
  isLocked,
  hasLabels,
  onSelect,
  onPlace,
}: {
  people: readonly SpatialClientEntry[]
  selectedId: number | undefined
  isLocked: boolean
  hasLabels: boolean
  onSelect(clientId: number): void
  /** Once they have arrived. */
  onPlace(clientId: number, uiX: number, uiZ: number): unknown
}) {
  const t = useT()
  const heldId = useRef<number>(undefined)
  const [moving, setMoving] = useState<Place>()
  const places = people.map(({ clientId, nickname, uiX = 0, uiZ = 0 }) => ({
    ...{ clientId, name: nickname || String(clientId), uiX: within(uiX), uiZ: within(uiZ) },
    ...(moving?.clientId === clientId && moving),
  }))
  const reachable = places.some(({ clientId }) => clientId === selectedId) ? selectedId : places[0]?.clientId

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return
    const marker = (event.target as Element).closest<HTMLElement>('[data-client-id]')
    const clientId = marker ? Number(marker.dataset.clientId) : selectedId
    if (clientId === undefined) return
    onSelect(clientId)
    if (isLocked) return
    heldId.current = clientId
    event.currentTarget.setPointerCapture(event.pointerId)
    if (!marker) drag(event)
  }
  function drag({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) {
    const clientId = heldId.current
    if (clientId === undefined) return
    const { left, top, width, height } = currentTarget.getBoundingClientRect()
    const along = (offset: number, length: number) => within((2 * HALF * offset) / length - HALF)
    setMoving({ clientId, uiX: along(clientX - left, width), uiZ: along(clientY - top, height) })
  }
  function step(event: KeyboardEvent, { clientId, uiX, uiZ }: Place) {
    const move = KEYS[event.key]
    if (!move || isLocked) return
    event.preventDefault()
    setMoving({ clientId, uiX: within(uiX + move[0]), uiZ: within(uiZ + move[1]) })
  }
  function arrive() {
    if (!moving) return
    setMoving(undefined)
    onPlace(moving.clientId, moving.uiX, moving.uiZ)
  }

  return (
    <fieldset
      className="grid"
      aria-label={t('spatial3d.title')}
      onPointerDown={press}
      onPointerMove={drag}
      // It comes wherever the button is let go.
      onLostPointerCapture={() => {
        heldId.current = undefined
        arrive()
      }}
    >
      <span className="self" title={t('spatial3d.self')} />
      {places.map((place, at) => (
        <button
          key={place.clientId}
          type="button"
          data-client-id={place.clientId}
          aria-label={place.name}
          aria-pressed={place.clientId === selectedId}
          // One stop for the whole grid: the others are chosen beside it.
          tabIndex={place.clientId === reachable ? 0 : -1}
          title={place.name}
          style={{ '--x': share(place.uiX), '--z': share(place.uiZ) } as CSSProperties}
          onFocus={() => onSelect(place.clientId)}
          onKeyDown={(event) => step(event, place)}
          onKeyUp={arrive}
          onBlur={arrive}
        >
          {hasLabels && (
            <span style={{ '--line': neighboursBefore(places, at) } as CSSProperties}>{place.name}</span>
          )}
        </button>
      ))}
    </fieldset>
  )
}

const within = (value: number) => Math.max(-HALF, Math.min(HALF, value))
/** From 0 on the left, or above, to 1. */
const share = (value: number) => (value + HALF) / (2 * HALF)

/** Their labels would cover this one. */
function neighboursBefore(places: readonly Place[], at: number): number {
  const { uiX, uiZ } = places[at]!
  const isNear = (one: Place) => Math.abs(one.uiX - uiX) < 3 && Math.abs(one.uiZ - uiZ) < 0.5
  return places.slice(0, at).filter(isNear).length
}
