import { connect, type XWindow } from '../system/x-server.ts'
import { readMark } from './mark.ts'

export type XDesktop = Awaited<ReturnType<typeof openDesktop>>

/** What is on the screens, and how it is called there. Rejects where there is no X server. */
export async function openDesktop({ sharesMemory = false } = {}) {
  const { client, root, ask } = await connect({ sharesMemory })
  const atomOf = (name: string) => ask<number>((callback) => client.InternAtom(false, name, callback))

  async function read(window: XWindow, property: string, mostWords = 1024) {
    const atom = (await atomOf(property))!
    type Property = { type: number; data: Buffer }
    const found = await ask<Property>((callback) =>
      client.GetProperty(0, window, atom, 0, 0, mostWords, callback),
    )
    return found ?? { type: 0, data: Buffer.alloc(0) }
  }

  async function readNumbers(window: XWindow, property: string, mostWords?: number): Promise<number[]> {
    const { data } = await read(window, property, mostWords)
    return Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4))
  }

  return {
    client,
    root,
    ask,
    atomOf,
    read,
    readNumbers,
    nameOf: async (atom: number) =>
      (await ask<string>((callback) => client.GetAtomName(atom, callback))) ?? '',
    /** The windows of all programs, the uppermost first. */
    listWindows: async () => (await readNumbers(root, '_NET_CLIENT_LIST_STACKING')).reverse(),
    /** Nothing when it has gone. */
    measure: (window: XWindow) =>
      ask<{ depth: number; width: number; height: number }>((callback) =>
        client.GetGeometry(window, callback),
      ),
    /** How people know the window. The old name is there for the programs that know no other. */
    async readTitle(window: XWindow): Promise<string> {
      const [title, old] = await Promise.all([read(window, '_NET_WM_NAME'), read(window, 'WM_NAME')])
      const oldTitle = old.data.toString('latin1')
      return title.data.toString() || decodeOld(readMark(oldTitle)?.rest ?? oldTitle)
    },
  }
}

/** Old names have Latin letters, and UTF-8 between two marks of its own. */
const decodeOld = (name: string) =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these marks begin with one.
  name.replace(/\x1b%G(.*?)\x1b%@/g, (_, utf8) => Buffer.from(utf8, 'latin1').toString())
