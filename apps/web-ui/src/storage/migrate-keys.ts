/** Former names of keys in local storage, and what they are called now. */
const RENAMED_KEYS: Readonly<Record<string, string>> = {}

/** Moves values to the current names of their keys, and answers how many. A value that is there already stays. */
export function migrateStorageKeys(storage: Storage | undefined, renamed = RENAMED_KEYS): number {
  let copied = 0
  for (const former of keysOf(storage)) {
    const current = Object.hasOwn(renamed, former) ? renamed[former] : undefined
    if (!storage || !current) continue
    try {
      const value = storage.getItem(former)
      if (value !== null && storage.getItem(current) === null) {
        storage.setItem(current, value)
        copied++
      }
      // Only now: a full storage must not cost the value.
      storage.removeItem(former)
    } catch {}
  }
  return copied
}

function keysOf(storage: Storage | undefined): string[] {
  try {
    return Array.from({ length: storage?.length ?? 0 }, (_, index) => storage?.key(index) ?? '')
  } catch {
    return []
  }
}
