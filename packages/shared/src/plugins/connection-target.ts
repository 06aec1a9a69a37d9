/** An open server tab, by all that a plugin may call it. */
export type PluginConnectionCandidate = { id: string; address: string; label: string }

type PluginConnectionTarget =
  { ok: true; connectionId: string } | { ok: false; reason: 'none' | 'ambiguous' | 'missing' }

/** The one server tab that a plugin means by an id, an address or a label; the active one when it names none. */
export function resolvePluginConnectionTarget(
  target: string | undefined,
  activeConnectionId: string | null,
  tabs: readonly PluginConnectionCandidate[],
): PluginConnectionTarget {
  const name = target?.trim() ?? ''
  const byId = tabs.find(({ id }) => id === (name || activeConnectionId))
  if (byId) return { ok: true, connectionId: byId.id }
  if (!name) return { ok: false, reason: 'none' }

  const [named, ...others] = tabs.filter(({ address, label }) => address === name || label === name)
  if (!named) return { ok: false, reason: 'missing' }
  return others.length > 0 ? { ok: false, reason: 'ambiguous' } : { ok: true, connectionId: named.id }
}
