import { t } from '../i18n/language.ts'

type Option = { id: number; name: string }

/** The groups to choose from. What the server has chosen stays among them, also when it is none that we know. */
export function groupSelectOptions(groups: readonly Option[], savedId: number): readonly Option[] {
  if (groups.length === 0) return [{ id: savedId, name: `#${savedId}` }]
  if (groups.some(({ id }) => id === savedId)) return groups
  return [...groups, { id: savedId, name: savedId > 0 ? t('serverEdit.unknownGroup', { id: savedId }) : '—' }]
}
