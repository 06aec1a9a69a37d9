import { t } from '../i18n/app-locale.ts'
import { freeName } from '../i18n/free-name.ts'

/** The wanted label, with a number behind it when another bookmark has it already. */
export const uniqueBookmarkLabel = (desired: string, existingLabels: string[]): string =>
  freeName(desired.trim() || t('bookmarks.unnamed'), existingLabels)
