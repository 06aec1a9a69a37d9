import { ERROR_INSUFFICIENT_PERMISSIONS } from '@brondal/shared/errors/error-codes.ts'
import { errorId, errorText } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { t } from '../i18n/language.ts'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import { useList } from '../table/use-list.ts'

/** The server that a tool was opened on, and how it does something there. */
export function useTool() {
  const t = useT()
  const tab = useShownTab()
  return {
    ...tab,
    /** Tells people when it is done: most of it shows nowhere else. */
    async act(action: Promise<unknown>): Promise<void> {
      await action
      useClientStore.getState().pushLocalEvent(t('adminTools.saved'), 'info', tab)
    },
  }
}

/** The same for a tool that lists something. What it has read stays when it cannot be read anew. */
export function useToolList<Row>(load: (tool: ReturnType<typeof useTool>) => Promise<Row[]>, empty: TextKey) {
  const t = useT()
  const tool = useTool()
  const list = useList(() => explainMissingRight(load(tool)), { keepsRows: true })
  return {
    ...tool,
    ...list,
    /** Stands in place of rows. Nobody knows whether there are any after a failure. */
    note: list.isLoading ? t('common.loading') : !list.error && t(empty),
    /** Changes a row, or deletes one, and reads the list anew. What was refused stands above it. */
    async change(action: Promise<unknown>, deleted?: Row): Promise<void> {
      if (deleted) list.takeAway(deleted)
      const refusal = await tool.act(action).then(() => '', errorText)
      await list.reload()
      if (refusal) list.setError(refusal)
    },
  }
}

/** Says first of all that people may not read a list. Some servers tell it in English only. */
export function explainMissingRight<Rows>(loading: Promise<Rows>): Promise<Rows> {
  return loading.catch((error) => {
    const isMissing = errorId(error) === ERROR_INSUFFICIENT_PERMISSIONS
    throw isMissing ? new Error(`${t('adminTools.missingRight')} ${errorText(error)}`) : error
  })
}
