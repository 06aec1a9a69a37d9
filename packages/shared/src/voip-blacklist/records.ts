import { z } from 'zod'

/** "blacklisted" servers seem to have no valid licence, "marked" ones are suspicious. */
const VoipVerdictSchema = z.enum(['blacklisted', 'marked'])
export type VoipVerdict = z.infer<typeof VoipVerdictSchema>

/** Bad servers by host, or by host and port where others share it: `{ "voice.example:9988": "marked" }`. */
export const VoipBlacklistSchema = z.record(z.string(), VoipVerdictSchema)
export type VoipBlacklist = z.infer<typeof VoipBlacklistSchema>

/** How the community server gives the whole list to everybody. */
export const VoipBlacklistResponseSchema = z.object({ ok: z.literal(true), servers: VoipBlacklistSchema })
