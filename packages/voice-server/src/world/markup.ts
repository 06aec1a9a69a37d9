import { TAG } from '@brondal/shared/chat/tags.ts'
import { mustHave } from './permissions.ts'
import type { Client, World } from './world.ts'

const ADDRESS = /https?:\/\//iu
const LINK = /(?:https?|client):\/\//iu
const OTHER_TAG = new RegExp(String.raw`(?<!\\)\[(?!/?(?:img|url)\b)${TAG}\]`, 'i')
/** Some readers see an address that ends like this as its picture. */
const PICTURE = /\[img[\]=]|!\[|\.(?:png|jpe?g|gif|webp)/iu

/**
 * What a text may need a right for. Readers choose whether BBCode, Markdown and bare addresses are drawn, and each of
 * these has its own brackets. So a text needs it already when one of them might see a picture or a link.
 */
const NEEDED: Record<string, (text: string) => boolean> = {
  b_client_use_bbcode_image: (text) => ADDRESS.test(text) && PICTURE.test(text),
  b_client_use_bbcode_url: (text) => LINK.test(text),
  b_client_use_bbcode_any: (text) => OTHER_TAG.test(text),
}

/** Before others read what somebody has written, wherever markup is drawn. */
export function mustBeAbleToWrite(world: World, client: Client, text: string): void {
  // Readers of Markdown leave these out.
  const read = text.replaceAll('\0', '')
  for (const [right, isNeeded] of Object.entries(NEEDED)) if (isNeeded(read)) mustHave(world, client, right)
}
