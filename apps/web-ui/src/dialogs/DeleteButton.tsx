import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'

/** Deletes the row that it stands in. The next row moves up under the pointer, so a double click counts once. */
export function DeleteButton({ onDelete }: { onDelete(): void }) {
  const t = useT()
  return (
    <button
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
