/**
 * The same text with a place of its own in memory. A part of a line that somebody remembers would keep the whole line
 * there, which may be a thousand times longer.
 */
export const ownText = (part: string) => (part.length > 12 ? ` ${part}`.slice(1) : part)
