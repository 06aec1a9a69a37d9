/** What somebody may spend. It comes back at a steady pace, and never grows beyond what there was at first. */
export type Budget = { left(): number; spend(price?: number): boolean }
export type BudgetWithDebts = ReturnType<typeof createBudget>

export function createBudget(most: number, perSecond: number) {
  let rest = most
  let countedAt = performance.now()
  const left = () => {
    const now = performance.now()
    rest = Math.min(most, rest + ((now - countedAt) / 1000) * perSecond)
    countedAt = now
    return rest
  }
  return {
    left,
    /** Returns whether there was enough. If not, nothing is taken. */
    spend(price = 1) {
      if (left() < price) return false
      rest -= price
      return true
    },
    /** Takes what something has cost, also if there was less. */
    owe(price: number) {
      rest = left() - price
    },
  }
}

const MOST_SPENDERS = 10_000

/** A budget for everyone, by a name of theirs. Whoever has not spent for longest is forgotten first. */
export function createBudgets(most: number, perSecond: number): (spender: string) => BudgetWithDebts {
  const budgets = new Map<string, BudgetWithDebts>()
  return (spender) => {
    const budget = budgets.get(spender) ?? createBudget(most, perSecond)
    budgets.delete(spender)
    budgets.set(spender, budget)
    if (budgets.size > MOST_SPENDERS) budgets.delete(budgets.keys().next().value!)
    return budget
  }
}
