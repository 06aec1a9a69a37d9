import { bindingTokens } from '@brondal/shared/hotkeys/binding.ts'
import { bindingMatches } from '@brondal/shared/hotkeys/match.ts'
import type { KeyChange } from './key-change.ts'
import type { GlobalKeys, SystemKeyListener } from './key-listener.ts'
import { type HookedKey, hookKeyboard } from './keyboard-hook.ts'
import { codeOfCharacter, isDown } from './user32.ts'
import { KEY_CODES, MODIFIER_CODES, virtualKeysOf } from './virtual-keys.ts'

/** The keys of all programs on Windows. */
export function createGlobalKeys({ hear, failed }: SystemKeyListener): GlobalKeys {
  let hook: ReturnType<typeof hookKeyboard> | null = null
  const codesOf = (token: string) => virtualKeysOf(token, codeOfCharacter)
  const change = ({ code, isDown, isAlone, ...held }: HookedKey): KeyChange => ({
    ...{ from: 'system', isNeeded: false, isDown, isAlone },
    key: `code ${code}`,
    matches: (binding, withOthers) =>
      bindingMatches(binding, { ...held, isKey: (token) => codesOf(token).includes(code) }, withOthers),
  })

  return {
    listenTo(bindings) {
      if (bindings.length === 0) {
        hook?.close()
        hook = null
        return
      }
      hook ??= hookKeyboard((key) => hear(change(key)), failed)
      const keys = bindings.flatMap(bindingTokens).flatMap(codesOf)
      hook.listenTo([...Object.values(MODIFIER_CODES).flat(), ...keys])
    },
    async isDown(_, binding) {
      const codes = codesOf(bindingTokens(binding).at(-1)!)
      // It may be any, if people have changed to a layout without it.
      return (codes.length > 0 ? codes : KEY_CODES).some(isDown)
    },
  }
}
