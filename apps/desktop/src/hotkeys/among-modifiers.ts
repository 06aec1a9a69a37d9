import { bindingTokens, type HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { isUsedByPrograms } from '@brondal/shared/hotkeys/typing.ts'
import type { KeyChange } from './key-change.ts'

/**
 * Whoever runs or crouches in a game holds Shift or Ctrl, and goes on talking: the keys in `held` count with other
 * modifiers as well. When one in `all` names exactly what is down, it alone is meant, and otherwise the one that names
 * the most of it.
 */
export function amongModifiers(change: KeyChange, held: HotkeyBinding[], all: HotkeyBinding[]): KeyChange {
  if (!change.isDown || all.some((binding) => change.matches(binding))) return change
  // In our own windows, letters with other modifiers copy, select or write.
  const isShortcut = (binding: HotkeyBinding) => change.from === 'window' && isUsedByPrograms(binding)
  const near = held.filter((binding) => change.matches(binding, true) && !isShortcut(binding))
  const most = Math.max(...near.map(lengthOf))
  return { ...change, matches: (binding) => near.includes(binding) && lengthOf(binding) === most }
}

const lengthOf = (binding: HotkeyBinding) => bindingTokens(binding).length
