/** The main thread reads that within a few milliseconds. It gets more when everybody else has had their turn. */
const MOST_IN_HAND = 128 * 1024
/** The link's window and its longest frame. Only a server that heeds no window goes beyond. */
const MOST_UNREAD_CHARACTERS = 128 * 1024
/** Even an empty line takes some memory. */
const SHORTEST_LINE = 16

type Line = {
  characters: number
  /** What reading it costs, in the bytes that could be read meanwhile. */
  price: number
  /** The client ids of those who leave with it. */
  leaving: number[]
  tell(): void
  taken(): void
}
type Leaving = { clientId: number; line: number }
export type News = ReturnType<typeof createNews>

/** What the main thread gets to know of a server: in order, and never more at once than it can deal with. */
export function createNews() {
  const untold: (() => void)[] = []
  /** All lines that have come and are not dealt with yet. */
  const unread: Line[] = []
  let numberRead = 0
  let charactersUnread = 0
  let priceInHand = 0
  let isWanted = true

  function add(tell: () => void): void {
    untold.push(tell)
    tellMore()
  }

  function tellMore(): void {
    while (untold.length > 0 && priceInHand < MOST_IN_HAND) untold.shift()!()
  }

  return {
    /** Whatever is no line keeps its place among them. */
    add,
    /** Answers the number of the line, counted from 1. */
    addLine(line: Line): number {
      if (!isWanted) {
        line.taken()
        return 0
      }
      charactersUnread += Math.max(SHORTEST_LINE, line.characters)
      const number = numberRead + unread.push(line)
      add(() => {
        priceInHand += line.price
        line.tell()
      })
      return number
    },
    /** The main thread has dealt with so many more lines. */
    linesRead(count: number): void {
      const lines = unread.splice(0, count)
      numberRead += lines.length
      for (const line of lines) {
        charactersUnread -= Math.max(SHORTEST_LINE, line.characters)
        priceInHand -= line.price
        line.taken()
      }
      tellMore()
    },
    /** Who has left without the main thread knowing it. */
    unreadLeavings: (): Leaving[] =>
      unread.flatMap(({ leaving }, at) =>
        leaving.map((clientId) => ({ clientId, line: numberRead + at + 1 })),
      ),
    isBehind: () => charactersUnread > MOST_UNREAD_CHARACTERS,
    /** Nobody reads lines any more: they count as taken, so that the server comes to its end. */
    stopReading(): void {
      isWanted = false
      untold.length = 0
      priceInHand = 0
      charactersUnread = 0
      for (const line of unread.splice(0)) line.taken()
    },
  }
}
