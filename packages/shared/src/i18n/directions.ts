/** From here on a text runs the way of its first letter, until the end. Nobody sees either sign. */
const START = '\u2068'
const END = '\u2069'

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u
const VALUE = /\{\w+\}/g
/**
 * A value or a number, with the signs, the unit and the other Latin words that belong to it. And Latin words at the very
 * start, or the whole text would run their way.
 */
const LATIN_PART = /^[a-z][\w/. ]*\b|(?:[#-]|\w[\w=/.-]*)?(?:\{\w+\}|\d)(?: ?(?:[\w/%]|\.\b))*/gi
/** These keep their order anywhere. */
const MERE_NUMBER = /^[\d.,:/]*$/
/** What sets a value apart from the words before it, such as a colon. */
const GAP = /^(?:[^\p{L}\p{N}]*\s)?/u

/**
 * Where letters run in both directions, "0.0 dB", a path or a name with brackets would come out torn apart. So each
 * value that is filled in keeps its own.
 */
export function keepDirections(text: string, fillIn: (text: string) => string): string {
  const filled = fillIn(text)
  if (!RIGHT_TO_LEFT.test(filled)) return filled
  return text.replace(RIGHT_TO_LEFT.test(text) ? LATIN_PART : VALUE, (part) => setApart(fillIn(part)))
}

/** Goes on with what somebody else has written, such as ": Hello!" */
export const joinTexts = (text: string, addition: string): string =>
  text + (RIGHT_TO_LEFT.test(text + addition) ? setApart(addition) : addition)

/** For texts that are more than looked at: on the clipboard, or as the title by which others find a window. */
export const withoutDirections = (text: string): string => text.replaceAll(START, '').replaceAll(END, '')

function setApart(value: string): string {
  const [gap] = GAP.exec(value)!
  const rest = value.slice(gap.length)
  return MERE_NUMBER.test(rest) ? value : gap + START + rest + END
}
