import { mustHave } from './permissions.ts'
import type { Client, World } from './world.ts'

const ADDRESS = /https?:\/\/[^\s<>[\]]+/gi
/** Readers see these as pictures, also without markup. */
const ENDS_AS_PICTURE = /\.(?:png|jpe?g|gif|webp)(?:$|[?#])/i

/** What a text may need a right for. A bracket behind a backslash is only a bracket. */
const NEEDED: Record<string, (text: string) => boolean> = {
  b_client_use_bbcode_image: (text) =>
    /(?<!\\)\[img\]/i.test(text) ||
    (text.match(ADDRESS) ?? []).some((address) => ENDS_AS_PICTURE.test(address)),
  b_client_use_bbcode_url: (text) => /(?<!\\)\[url[\]=]/i.test(text),
  b_client_use_bbcode_any: (text) => /(?<!\\)\[\/(?!img|url)\w+\]/i.test(text),
}

/** Before others read what somebody has written, wherever markup is drawn. */
export function mustBeAbleToWrite(world: World, client: Client, text: string): void {
  for (const [right, isNeeded] of Object.entries(NEEDED)) if (isNeeded(text)) mustHave(world, client, right)
}
