/** A map that knows how much it holds, about in bytes. Its entries are replaced, never changed. */
export class WeighedMap<Key, Value extends object> extends Map<Key, Value> {
  weight = 0

  override set(key: Key, value: Value): this {
    this.weight += weigh(value) - this.#weightOf(key)
    return super.set(key, value)
  }

  override delete(key: Key): boolean {
    this.weight -= this.#weightOf(key)
    return super.delete(key)
  }

  override clear(): void {
    this.weight = 0
    super.clear()
  }

  #weightOf(key: Key): number {
    const value = this.get(key)
    return value ? weigh(value) : 0
  }
}

const WEIGHT_OF_OBJECT = 1_000

function weigh(value: unknown): number {
  if (typeof value === 'string') return value.length
  if (typeof value !== 'object' || value === null) return 8
  let weight = WEIGHT_OF_OBJECT
  for (const key in value) weight += key.length + weigh(value[key as keyof typeof value])
  return weight
}
