import { withoutDirections } from '@brondal/shared/i18n/directions.ts'

/** Puts a text on the clipboard. A field that holds the text helps where the clipboard refuses. */
export async function copyText(text: string, field?: HTMLInputElement | null): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(withoutDirections(text))
    return true
  } catch {
    field?.select()
    return field ? document.execCommand('copy') : false
  }
}

/** What people select and copy themselves holds no sign that they cannot see: a path with one leads nowhere. */
export function cleanCopies(): void {
  document.addEventListener('copy', (event) => {
    const selected = String(getSelection())
    const text = withoutDirections(selected)
    if (text === selected) return
    event.clipboardData?.setData('text/plain', text)
    event.preventDefault()
  })
}
