/** On a slow line, each answer takes a while. Servers bear so many questions at once. */
export const ASKED_AT_ONCE = 10

/** Does the same for all, so many at once. The next one begins as soon as another has ended. */
export async function sideBySide<Item>(
  items: Iterable<Item>,
  most: number,
  work: (item: Item) => Promise<void>,
): Promise<void> {
  const next = Iterator.from(items)
  const workInTurn = async () => {
    for (const item of next) await work(item)
  }
  await Promise.all(Array.from({ length: most }, workInTurn))
}
