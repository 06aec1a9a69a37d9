import { z } from 'zod'

export const filledText = z.string().min(1)
/**
 * Limits count as input fields do, where an emoji takes two. zod's own max() counts it once and would
 * let texts through that are too long.
 */
export const textOfLength = (min: number, max: number, text = z.string()) =>
  text.refine(({ length }) => length >= min && length <= max, `Expected ${min} to ${max} characters`)
/** Ids of things that exist: 0 stands for none on the server. */
export const positiveNumber = z.int().positive()
/** Counts, times, and ids where 0 means none. */
export const wholeNumber = z.int().nonnegative()
/**
 * 'ch-' and the channel's id, as the channel tree names it. Only filled here: the operation that
 * needs the channel tells people when the id is no channel's.
 */
export const channelTreeId = filledText
/** The tab to which a dialog stays bound. Without it, the tab of the window that asks, else the active one. */
export const tabOfDialog = filledText.optional()
