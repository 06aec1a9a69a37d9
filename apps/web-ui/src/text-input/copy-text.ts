/** Puts a text on the clipboard. A field that holds the text helps where the clipboard refuses. */
export async function copyText(text: string, field?: HTMLInputElement | null): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    field?.select()
    return field ? document.execCommand('copy') : false
  }
}
