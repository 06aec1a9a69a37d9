import { createBudget } from '@brondal/shared/budget.ts'

/** Answers whether there is room for one more: for so many at once, and later for so many a second. */
export function createAllowance(atOnce: number, perSecond: number): () => boolean {
  const { spend } = createBudget(atOnce, perSecond)
  return () => spend()
}
