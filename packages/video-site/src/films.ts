import { createHash } from 'node:crypto'

/** There is one for each id. What it looks like and how long it is follows from that. */
export type Film = { id: string; hue: number; seconds: number }

export function filmOf(id: string): Film {
  const hash = createHash('sha256').update(id).digest()
  return { id, hue: Math.round((hash[0]! / 256) * 360), seconds: 120 + (hash.readUInt16BE(1) % 5400) }
}

/** What people find none for. */
const NOTHING = ['nothing', 'nichts']
const TITLES = {
  de: ['{words}: der Film', 'Das Beste von {words}', '{words} – die ganze Geschichte', '{words} (live)'],
  en: ['{words}: the film', 'The best of {words}', '{words} – the whole story', '{words} (live)'],
}
const PARTS = 6

/** The answer to a search, as deep and as mixed as that of the real site. */
export function findFilms(query: string, language: string): object {
  const isGerman = language === 'de'
  const titles = NOTHING.includes(query.trim().toLowerCase()) ? [] : TITLES[isGerman ? 'de' : 'en']
  const videos = Array.from({ length: PARTS }, (_, part) =>
    titles.map((title, index) => {
      const name = title.replace('{words}', () => query.trim())
      const id = createHash('sha256').update(`${query} ${part} ${index}`).digest('base64url').slice(0, 11)
      return describe(
        filmOf(id),
        part ? `${name}, ${isGerman ? 'Teil' : 'part'} ${part + 1}` : name,
        isGerman,
      )
    }),
  ).flat()
  const contents = [{ adSlotRenderer: { title: 'Something to buy' } }, ...videos]
  return {
    contents: {
      twoColumnSearchResultsRenderer: {
        primaryContents: { sectionListRenderer: { contents: [{ itemSectionRenderer: { contents } }] } },
      },
    },
  }
}

function describe({ id, hue, seconds }: Film, title: string, isGerman: boolean): object {
  const language = isGerman ? 'de' : 'en'
  const views = new Intl.NumberFormat(language, { notation: 'compact' }).format(seconds * hue * 7)
  const minutes = Math.floor(seconds / 60)
  return {
    videoRenderer: {
      videoId: id,
      title: { runs: [{ text: title }] },
      ownerText: { runs: [{ text: isGerman ? 'Uhrenfilme' : 'Clock Films' }] },
      lengthText: { simpleText: `${minutes}:${String(seconds % 60).padStart(2, '0')}` },
      shortViewCountText: { simpleText: `${views} ${isGerman ? 'Aufrufe' : 'views'}` },
      publishedTimeText: {
        simpleText: new Intl.RelativeTimeFormat(language).format(-1 - (hue % 11), 'month'),
      },
    },
  }
}
