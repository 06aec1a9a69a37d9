/** A text with an end in its middle would throw where nobody can catch it, and others choose what we say. */
export const toBusText = (text: string) => text.replaceAll('\0', '')

/** For where the desktop reads markup. */
export const toBusMarkup = (text: string) =>
  toBusText(text).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
