type Selected = Pick<HTMLTextAreaElement, 'value' | 'selectionStart' | 'selectionEnd'>
/** What takes the place of the selection, and what is selected then. */
type Replacement = { text: string; selectionStart: number; selectionEnd: number }

/** Puts tags around the selection, which then covers them too. Without one, people go on typing between the tags. */
export function wrapTextareaSelection(
  { value, selectionStart, selectionEnd }: Selected,
  open: string,
  close: string,
): Replacement {
  const selected = value.slice(selectionStart, selectionEnd)
  const text = open + selected + close
  const caret = selectionStart + open.length
  return selected
    ? { text, selectionStart, selectionEnd: selectionStart + text.length }
    : { text, selectionStart: caret, selectionEnd: caret }
}

/** People go on typing behind the text. */
export function insertAtCursor({ selectionStart }: Selected, text: string): Replacement {
  const caret = selectionStart + text.length
  return { text, selectionStart: caret, selectionEnd: caret }
}

export function replaceSelection(area: HTMLTextAreaElement, replacement: Replacement): void {
  area.focus()
  // Unlike a new value, this can be undone.
  document.execCommand('insertText', false, replacement.text)
  area.setSelectionRange(replacement.selectionStart, replacement.selectionEnd)
}
