import { administration } from './de/administration.ts'
import { catalogue } from './de/catalogue.ts'
import { channels } from './de/channels.ts'
import { community } from './de/community.ts'
import { connection } from './de/connection.ts'
import { failures } from './de/failures.ts'
import { forum } from './de/forum.ts'
import { hotkeys } from './de/hotkeys.ts'
import { identity } from './de/identity.ts'
import { links } from './de/links.ts'
import { music } from './de/music.ts'
import { pages } from './de/pages.ts'
import { places } from './de/places.ts'
import { plugins } from './de/plugins.ts'
import { server } from './de/server.ts'
import { soundPacks } from './de/sound-packs.ts'
import { sounds } from './de/sounds.ts'
import { themes } from './de/themes.ts'
import { updates } from './de/updates.ts'
import { video } from './de/video.ts'
import { voice } from './de/voice.ts'

/** What the application says beyond the catalog. English has the same keys, other languages as many as they like. */
export const de = {
  ...administration,
  ...catalogue,
  ...channels,
  ...community,
  ...connection,
  ...failures,
  ...forum,
  ...hotkeys,
  ...identity,
  ...links,
  ...music,
  ...places,
  ...plugins,
  ...server,
  ...soundPacks,
  ...sounds,
  ...themes,
  ...updates,
  ...video,
  ...voice,
  ...pages,
}
