type Wait = {
  /** What people have typed. Marks stand among the letters for the keys that lead on. */
  letters: string
  /** How many fields are still to come. With none, the last of them should be there. */
  fields: number
  settling?: ReturnType<typeof setTimeout>
  /** The field that people were in before. Their letters are not meant for that. */
  left?: Element | null
  ending: AbortController
}

/**
 * People choose something and type on at once. Their letters wait for the field that gets the keyboard next, and so does
 * what they paste, and the keys that lead on from there. Whoever goes on to something else has them forgotten.
 */
export function createEarlyLetters() {
  /** A field is filled in, and its text marked, when it gets the keyboard. */
  const settlesAfterMs = 100
  const mostLooks = 10
  /** No text has such characters. */
  const marks = new Map([
    ['Enter', '\ufdd0'],
    ['Tab', '\ufdd1'],
    ['Escape', '\ufdd2'],
  ])
  const anyMark = /[\ufdd0-\ufdd2]/
  const edits = /^(?:Arrow|Backspace$|Delete$|End$|Enter$|Escape$|Home$|Tab$)/

  let wait: Wait | undefined
  let hasAccent = false
  let pressed: Event | undefined

  return {
    /** Undefined when no field is to come. */
    heldLetters: () => wait?.letters,

    /** Answers what ends the wait. */
    holdLetters,

    /** No field comes after all. */
    forgetLetters: forget,

    /** For a field that is there in a moment. */
    holdNextLetters: () => holdLetters()(),

    /** Takes them away, for a field in another window. */
    takeLetters(): string {
      const taken = wait?.letters ?? ''
      if (wait) wait.letters = ''
      return taken
    },

    /** What people have typed in another window goes before what they type here. */
    addLetters(before: string): void {
      const release = holdLetters()
      wait!.letters = before + wait!.letters
      release()
    },
  }

  function holdLetters(left?: Element | null): () => void {
    wait ??= { letters: '', fields: 0, ending: listen() }
    const own = wait
    own.fields += 1
    own.left ??= left
    return () => {
      own.fields -= 1
      clearTimeout(own.settling)
      own.settling = setTimeout(() => type(own, mostLooks), settlesAfterMs)
    }
  }

  function listen(): AbortController {
    const ending = new AbortController()
    const options = { capture: true, signal: ending.signal }
    addEventListener('keydown', (event) => event !== pressed && holdKey(event, wait!), options)
    addEventListener('keypress', (event) => hasAccent && hold(event, wait!.letters + event.key), options)
    addEventListener('paste', holdPasted, options)
    addEventListener('pointerdown', ({ target }) => isInMenu(target) || forget(), options)
    return ending
  }

  function forget() {
    wait?.ending.abort()
    wait = undefined
    hasAccent = false
  }

  function holdKey(event: KeyboardEvent, own: Wait) {
    const { key, repeat, target } = event
    // Nothing that is written here begins with a blank: people talk with it.
    if (isInMenu(target) || (!own.letters && (key === ' ' || isWriting(own)))) return
    if (isShortcut(event)) {
      if (!repeat && !isPaste(event)) forget()
    } else if (isDoneInField(key, own)) insert(takeText(own))
    else if (key === 'Dead' || (hasAccent && key.length === 1)) {
      // The browser gives the accent to the next letter, and tells both as one.
      hasAccent = true
      event.stopImmediatePropagation()
    } else {
      const letters = withKey(own.letters, event)
      if (letters !== undefined) hold(event, letters)
    }
  }

  function isShortcut(event: KeyboardEvent): boolean {
    const { key, ctrlKey, altKey, metaKey } = event
    return (ctrlKey || altKey || metaKey) && key.length === 1 && !event.getModifierState('AltGraph')
  }

  function isPaste({ key, code }: KeyboardEvent): boolean {
    return key === 'v' || code === 'KeyV'
  }

  /** What edits a text does so where that is. An input method writes by itself. */
  function isDoneInField(key: string, { fields, letters, left }: Wait): boolean {
    const field = findField()
    const isDoneThere = key === 'Process' || (edits.test(key) && fields === 0 && field !== left)
    return isDoneThere && field !== undefined && !anyMark.test(letters)
  }

  /** What people have typed once this key counts, too. Undefined for one that writes nothing. */
  function withKey(letters: string, { key, shiftKey, repeat }: KeyboardEvent): string | undefined {
    // A key that is held since before has written elsewhere.
    if (key.length === 1) return repeat && !letters.endsWith(key) ? letters : letters + key
    if (!letters) return undefined
    if (key === 'Backspace') return letters.replace(/[^\ufdd0-\ufdd2]$/u, '')
    if (key === 'Enter' && shiftKey) return `${letters}\n`
    return marks.has(key) ? letters + marks.get(key) : undefined
  }

  function holdPasted(event: ClipboardEvent) {
    const own = wait!
    const pasted = event.clipboardData?.getData('text/plain').replace(new RegExp(anyMark, 'g'), '')
    if (pasted && !isInMenu(event.target) && (own.letters || !isWriting(own)))
      hold(event, own.letters + pasted)
  }

  function hold(event: Event, letters: string) {
    wait!.letters = letters
    hasAccent = false
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  /** Menus lie beside the page, and choose their entries by letters. */
  function isInMenu(target: EventTarget | null): boolean {
    return target instanceof Element && target !== document.documentElement && !target.closest('body')
  }

  function findField(): Element | undefined {
    const field = document.activeElement
    return field?.matches(':read-write') && !field.closest('[aria-busy="true"]') ? field : undefined
  }

  /** Whoever is in the middle of a text, or in the new field already, goes on there. */
  function isWriting({ fields, left }: Wait): boolean {
    const field = findField()
    return Boolean(field && field !== left && (fields === 0 || (field as HTMLInputElement).value))
  }

  async function type(own: Wait, looks: number) {
    // On a busy computer, the field takes a while.
    if (own === wait && own.fields === 0 && own.letters && !findField() && looks > 0) {
      own.settling = setTimeout(() => type(own, looks - 1), settlesAfterMs)
      return
    }
    // An Enter may lead to the next field that is still to come, and what follows waits for that.
    while (own === wait && own.fields === 0 && own.letters && findField()) {
      const [key] = [...marks].find(([, mark]) => own.letters.startsWith(mark)) ?? []
      if (key) {
        own.letters = own.letters.slice(1)
        press(key)
      } else insert(takeText(own))
      // The page first takes in what has been typed.
      await new Promise((resolve) => setTimeout(resolve))
    }
    if (own === wait && own.fields === 0) forget()
  }

  /** All up to the first mark. */
  function takeText(own: Wait): string {
    const [text = ''] = own.letters.split(anyMark, 1)
    own.letters = own.letters.slice(text.length)
    return text
  }

  function insert(text: string) {
    if (text) document.execCommand('insertText', false, text)
  }

  /** Pages can tell of a key, but not press one. */
  function press(key: string) {
    const field = document.activeElement as HTMLInputElement
    pressed = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    if (!field.dispatchEvent(pressed)) return
    if (key === 'Tab') leadOn(field)
    else if (key === 'Enter' && field.matches('textarea')) document.execCommand('insertLineBreak')
    else if (key === 'Enter') field.form?.requestSubmit()
  }

  function leadOn(field: HTMLInputElement) {
    const fields = [...(field.form?.elements ?? [])] as HTMLInputElement[]
    const others = fields.slice(fields.indexOf(field) + 1)
    const next = others.find((other) => other.tabIndex >= 0 && !other.disabled && other.checkVisibility())
    next?.focus()
    if (next?.matches('input')) next.select()
  }
}
