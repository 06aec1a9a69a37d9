/*
 * Holds two shapes of a news item: the one passed around inside the program, with a text id, and
 * the one the news service answers with, with a numeric id and a sort order.
 */
import { z } from 'zod'

export const StatusNewsItemSchema = z.object({
  id: z.string(),
  text: z.string(),
  action: z.enum(['none', 'open-updater', 'open-external']).optional(),
  url: z.string().optional(),
})
export type StatusNewsItem = z.infer<typeof StatusNewsItemSchema>

/**
 * The url may be null here but not in StatusNewsItemSchema, so turning one into the other has to
 * drop a null.
 */
const NewsTickerApiItemSchema = z.object({
  id: z.number(),
  text: z.string(),
  url: z.string().nullish(),
  sort_order: z.number(),
})
export type NewsTickerApiItem = z.infer<typeof NewsTickerApiItemSchema>

/** The answer of the news service, checked when it arrives. */
export const NewsTickerApiResponseSchema = z.object({
  ok: z.boolean(),
  lang: z.string(),
  items: z.array(NewsTickerApiItemSchema),
  count: z.number(),
  generated_at: z.string(),
})
export type NewsTickerApiResponse = z.infer<typeof NewsTickerApiResponseSchema>
