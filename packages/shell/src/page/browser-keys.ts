/** Keeps the browser's own commands from acting in an application: new tabs, printing, reloading and so on. */
export function swallowBrowserKeys() {
  // With Ctrl, the wheel changes the size of the page, and the zero leads back.
  const editing = new Set(['a', 'c', 'v', 'x', 'y', 'z', '0'])
  const editingWithShift = new Set(['v', 'z'])
  const isMac = navigator.userAgent.includes('Mac OS')

  function isBrowserCommand({ key, code, ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent): boolean {
    // Whoever writes in another alphabet copies and pastes with the same keys.
    const name = (key > '\x7f' && code.startsWith('Key') ? code.slice(3) : key).toLowerCase()
    // With Shift, F10 opens the menu of what has the keyboard.
    if (/^f\d+$/.test(name)) return name !== 'f10' || !shiftKey
    if (ctrlKey || metaKey) {
      // The key for an accent may lie where others have the plus.
      if (name.length > 1) return name === 'dead' || (name === 'delete' && shiftKey)
      return !(shiftKey ? editingWithShift : editing).has(name)
    }
    // On a Mac this key writes characters and moves by words.
    return altKey && !isMac && /^([a-z]|home|arrowleft|arrowright)$/.test(name)
  }

  // Before the page can stop the event on its way. The page hears of the key all the same.
  addEventListener(
    'keydown',
    (event) => {
      // AltGr writes "@" and the like, and looks like Ctrl with Alt.
      if (!event.getModifierState('AltGraph') && isBrowserCommand(event)) event.preventDefault()
    },
    true,
  )
  // The buttons on the side of a mouse lead back and forth. People speak with them.
  const isSideButton = ({ button }: MouseEvent) => button > 2
  // On Linux a middle click pastes what is selected, and beside a field into the one that has the keyboard.
  const pastesElsewhere = (event: MouseEvent) => {
    const [target] = event.composedPath()
    return event.button === 1 && !(target instanceof Element && target.matches(':read-write'))
  }
  addEventListener(
    'mouseup',
    (event) => (isSideButton(event) || pastesElsewhere(event)) && event.preventDefault(),
    true,
  )
}
