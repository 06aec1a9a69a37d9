import { useLayoutEffect, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'

/**
 * Deletes the row that it stands in. The next row moves up under the pointer, so a double click counts once. The
 * keyboard goes on in the list.
 */
export function DeleteButton({ onDelete }: { onDelete(): void }) {
  const t = useT()
  const button = useRef<HTMLButtonElement>(null)
  useLayoutEffect(() => {
    const element = button.current!
    return () => {
      if (document.activeElement === element) placeAfter(element)?.focus()
    }
  }, [])
  return (
    <button
      ref={button}
      type="button"
      className="quiet"
      title={t('common.delete')}
      aria-label={t('common.delete')}
      onClick={({ detail }) => detail <= 1 && onDelete()}
    >
      <SpriteIcon id="client-delete" />
    </button>
  )
}

function placeAfter(button: HTMLElement): HTMLElement | null | undefined {
  const { nextElementSibling, previousElementSibling } = button.closest('li') ?? button.parentElement!
  const neighbour = nextElementSibling ?? previousElementSibling
  return button.closest<HTMLElement>('[role="grid"]') ?? neighbour?.querySelector<HTMLElement>('button')
}
