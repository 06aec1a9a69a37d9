import { asSentence, errorText } from '@brondal/shared/errors/error-text.ts'
import type { ForumBadge, ForumBadgesState } from '@brondal/shared/forum/records.ts'
import { type DragEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import './configure-dialog.css'
import { ForumBadgeImage } from './ForumBadgeImage.tsx'
import { availableBadges, placeInFirstEmpty, placeInSlot, type Slots, slotsOf, worn } from './slots.ts'

/**
 * Which badges people wear, and in which order. How many slots there are only the forum knows: until it has answered,
 * nothing can be changed, and so nothing is taken off by mistake.
 */
export function ForumBadgeConfigureDialog({ onClose }: { onClose(): void }) {
  const t = useT()
  const [state, setState] = useState<ForumBadgesState | null>(null)
  const [slots, setSlots] = useState<Slots>([])
  const [error, setError] = useState('')

  useEffect(() => {
    let isOpen = true
    brondalInvoke('forum.syncBadges').then(
      (answer) => {
        if (!isOpen) return
        setState(answer)
        setSlots(slotsOf(answer))
      },
      (failure) => isOpen && setError(errorText(failure)),
    )
    return () => {
      isOpen = false
    }
  }, [])

  const equip = () => brondalInvoke('forum.equipBadges', { badgeIds: worn(slots).map(({ id }) => id) })
  return (
    <ModalDialog
      title={t('settings.forum.configureTitle')}
      width={520}
      act={t('common.ok')}
      canConfirm={state !== null}
      onConfirm={equip}
      onClose={onClose}
    >
      {state && <BadgeFields state={state} slots={slots} onChange={setSlots} />}
      {!state && !error && <p className="muted">{t('settings.forum.loadingBadges')}</p>}
      {error && <ErrorMessage>{t('forum.badgesNotSynced', { reason: asSentence(error) })}</ErrorMessage>}
    </ModalDialog>
  )
}

function BadgeFields({
  state,
  slots,
  onChange,
}: {
  state: ForumBadgesState
  slots: Slots
  onChange(slots: Slots): void
}) {
  const t = useT()
  const fields = useRef<HTMLDivElement>(null)
  const [dragged, setDragged] = useState<ForumBadge | null>(null)
  const { permanentBadges } = state
  const available = availableBadges(state, slots)
  const count = slots.length

  // As long as there was nothing to confirm, the dialog could only focus what closes it.
  useLayoutEffect(
    () => fields.current!.closest('form')!.querySelector<HTMLElement>('[type="submit"]')!.focus(),
    [],
  )

  const dragging = (badge: ForumBadge) => ({
    draggable: true,
    onDragStart: () => setDragged(badge),
    onDragEnd: () => setDragged(null),
  })
  const dropping = (drop: (badge: ForumBadge) => Slots) => ({
    onDragOver: (event: DragEvent) => dragged && event.preventDefault(),
    onDrop(event: DragEvent) {
      event.preventDefault()
      if (dragged) onChange(drop(dragged))
    },
  })

  return (
    <div ref={fields} className="badge-fields">
      {permanentBadges.length > 0 && (
        <fieldset>
          <legend>{t('settings.forum.teamBadges')}</legend>
          {permanentBadges.map((badge) => (
            <span key={badge.id} className="badge-slot">
              <ForumBadgeImage
                badge={badge}
                size={36}
                title={t('settings.forum.teamBadgeAlwaysVisible', { name: badge.name })}
              />
            </span>
          ))}
        </fieldset>
      )}
      <fieldset>
        <legend>{t('settings.forum.activeBadges', { count })}</legend>
        {slots.map((badge, index) => {
          const title = badge
            ? t('settings.forum.slotRemoveTitle', { name: badge.name })
            : t('settings.forum.slotEmptyTitle', { index: index + 1 })
          return (
            <button
              // A slot is its place, whatever lies there.
              key={index}
              type="button"
              className="badge-slot"
              title={title}
              aria-label={title}
              onClick={() => onChange(slots.with(index, null))}
              {...(badge && dragging(badge))}
              {...dropping((dropped) => placeInSlot(slots, index, dropped))}
            >
              {badge && <ForumBadgeImage badge={badge} size={36} title={title} />}
            </button>
          )
        })}
      </fieldset>
      <fieldset {...dropping((dropped) => slots.map((badge) => (badge?.id === dropped.id ? null : badge)))}>
        <legend>{t('settings.forum.availableBadges')}</legend>
        {available.map((badge, index) => (
          <button
            // Whoever chooses by keyboard goes on with the next one.
            key={index}
            type="button"
            title={badge.description || badge.name}
            aria-label={badge.name}
            // The next badge moves up under the pointer, so a double click counts once.
            onClick={({ detail }) => detail <= 1 && onChange(placeInFirstEmpty(slots, badge))}
            {...dragging(badge)}
          >
            <ForumBadgeImage badge={badge} size={22} title={badge.description || badge.name} />
            {badge.name}
          </button>
        ))}
        {available.length === 0 && <span className="muted">{t('settings.forum.noMoreBadges')}</span>}
      </fieldset>
      <p className="muted">
        {t('forum.badgesHint')}
        {permanentBadges.length > 0 && `\n${t('settings.forum.badgeHint', { count })}`}
      </p>
    </div>
  )
}
