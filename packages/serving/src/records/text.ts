/** As JSON, with maps and sets. */
export function toText(value: unknown): string {
  return JSON.stringify(value, (_, inner: unknown) => {
    if (inner instanceof Map) return { map: [...inner] }
    return inner instanceof Set ? { set: [...inner] } : inner
  })
}

export function fromText(text: string): unknown {
  return revive(JSON.parse(text))
}

/** With thousands of people, this is much faster than what JSON offers for it. */
function revive(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  for (const [key, inner] of Object.entries(value)) Reflect.set(value, key, revive(inner))
  if ('map' in value && Array.isArray(value.map)) return new Map(value.map)
  return 'set' in value && Array.isArray(value.set) ? new Set(value.set) : value
}
