import { pathToFileURL } from 'node:url'
import { SITE, START_PATH } from './addresses.ts'
import { createCodec } from './transport/codec.ts'
import { PIECE_BYTES } from './transport/pieces.ts'

export type PageScripts = { apart: string; amongOwnScripts: string; inForeignFrames: string }
type PageScriptSettings = { ticket: string; preload?: string; args: string[] }

/**
 * The scripts that Chromium runs in each new document before the page's own. `preload` is the file of the
 * application's bridge script: its default export is a function that gets a `PageBridge`. Functions go into the
 * page as text, so each must hold all that it uses.
 */
export async function pageScripts({ ticket, preload, args }: PageScriptSettings): Promise<PageScripts> {
  const [parts, bridge] = await Promise.all([pageParts(), preload && bridgeSource(preload)])
  const { startPage, receiveBridge, replaceNotifications, ...others } = parts
  const isOwnPage = `origin.endsWith(${JSON.stringify(`.${SITE}`)})`
  const partsSource = Object.entries(others).map(([name, part]) => `${name}: ${part}`)
  return {
    apart: `(${startPage})({
      ticket: ${JSON.stringify(ticket)},
      pieceBytes: ${PIECE_BYTES},
      args: ${JSON.stringify(args)},
      isOwnPage: ${isOwnPage},
      startPath: ${JSON.stringify(START_PATH)},
      bridge: ${bridge || undefined},
      parts: { ${partsSource.join(',\n')} },
    })`,
    amongOwnScripts: `if (window === top && ${isOwnPage}) {
      (${receiveBridge})(${others.largeBuffers});
      (${replaceNotifications})()
    }`,
    inForeignFrames: `(${others.swallowBrowserKeys})(); (${others.refuseDrops})()`,
  }
}

async function bridgeSource(preload: string): Promise<string> {
  const { default: bridge } = await import(pathToFileURL(preload).href)
  return String(bridge)
}

const FILES = [
  'start',
  'receive-bridge',
  'notifications',
  'publish',
  'link',
  'watch-window',
  'held-files',
  'early-letters',
  'early-text',
  'browser-keys',
  'refuse-drops',
]
let loading: Promise<Record<string, unknown>> | undefined

export function pageParts(): Promise<Record<string, unknown>> {
  // Imported by address: these files know the page's world, which the main process must not take for its own.
  const files = () => FILES.map((name) => import(new URL(`page/${name}.ts`, import.meta.url).href))
  loading ??= Promise.all(files()).then((modules) => Object.assign({ createCodec }, ...modules))
  return loading
}
