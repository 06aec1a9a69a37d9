/** Has every method there may be. Each hands its name and its values on. */
export function callThrough<Listener>(call: (name: string, values: unknown[]) => unknown): Listener {
  const get =
    (_: object, name: string | symbol) =>
    (...values: unknown[]) =>
      call(String(name), values)
  return new Proxy({}, { get }) as Listener
}
