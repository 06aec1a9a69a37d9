import type { HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { openXInput } from '@brondal/shell/system/x-input.ts'
import type { GlobalKeys, SystemKeyListener } from './key-listener.ts'
import { changeOf } from './window-keys.ts'

/** The keys and mouse buttons of all programs on the X server. */
export async function createXKeys({ hear, letGo }: SystemKeyListener): Promise<GlobalKeys> {
  let wanted: readonly HotkeyBinding[] = []
  const input = await openXInput({
    isWanted: (press) => wanted.some((binding) => changeOf(press, 'system').matches(binding, true)),
    hear: (input) => hear(changeOf(input, 'system')),
    letGo,
  })

  return {
    listenTo(bindings) {
      if (bindings.length > 0 !== wanted.length > 0) input.listen(bindings.length > 0)
      wanted = bindings
    },
    isDown: ({ key }) => input.isDown(key),
  }
}
