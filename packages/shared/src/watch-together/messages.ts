import { z } from 'zod'
import { request, tabEvent, tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { WatchTogetherEventSchema, WatchTogetherMessageSchema, YouTubeSearchResultSchema } from './records.ts'

export const watchTogether = {
  'media.sendWatchTogether': tabRequest(WatchTogetherMessageSchema, nothing),
  'media.searchVideos': request(z.string(), z.array(YouTubeSearchResultSchema)),

  'media.watchTogetherReceived': tabEvent(WatchTogetherEventSchema),
}
