import type { de } from './de.ts'
import { administration } from './en/administration.ts'
import { catalogue } from './en/catalogue.ts'
import { channels } from './en/channels.ts'
import { community } from './en/community.ts'
import { connection } from './en/connection.ts'
import { failures } from './en/failures.ts'
import { forum } from './en/forum.ts'
import { hotkeys } from './en/hotkeys.ts'
import { identity } from './en/identity.ts'
import { links } from './en/links.ts'
import { music } from './en/music.ts'
import { pages } from './en/pages.ts'
import { places } from './en/places.ts'
import { plugins } from './en/plugins.ts'
import { server } from './en/server.ts'
import { soundPacks } from './en/sound-packs.ts'
import { sounds } from './en/sounds.ts'
import { themes } from './en/themes.ts'
import { updates } from './en/updates.ts'
import { video } from './en/video.ts'
import { voice } from './en/voice.ts'

export const en: Record<keyof typeof de, string> = {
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
