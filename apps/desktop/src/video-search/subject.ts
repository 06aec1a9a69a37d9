import { app } from '@brondal/shell/app.ts'
import type { Subject } from '../application/subject.ts'
import { searchYouTube } from './search.ts'

/** The videos that people find to watch together. */
export const videoSearch = {
  requests: {
    'media.searchVideos': (query) => searchYouTube(query, app.getLocale()),
  },
} satisfies Subject
