import { errorText, reasonBeside } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../i18n/language.ts'
import type { BrowserParts } from './browser-state.ts'

/** Does something that nothing else may meet halfway. */
export async function whileBusy({ set }: BrowserParts, act: () => Promise<void>): Promise<void> {
  set({ isBusy: true, error: '', status: '' })
  try {
    await act()
  } catch (error) {
    set({ error: errorText(error) })
  }
  set({ isBusy: false, batch: null })
}

/** Goes through all of them, and says of each one that fails why. Answers those that are done: `act` answers false for one that is not. */
export async function eachInTurn<Item>(
  { set }: BrowserParts,
  items: readonly Item[],
  { nameOf, failed, act }: { nameOf(item: Item): string; failed: TextKey; act(item: Item): Promise<unknown> },
): Promise<Item[]> {
  const done: Item[] = []
  const errors: string[] = []
  for (const [index, item] of items.entries()) {
    set({ batch: { index: index + 1, count: items.length } })
    try {
      if ((await act(item)) !== false) done.push(item)
    } catch (error) {
      const name = nameOf(item)
      errors.push(t(failed, { name, error: reasonBeside(name, error) }))
      set({ error: errors.join('\n') })
    }
  }
  return done
}
