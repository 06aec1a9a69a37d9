/** What the film in its frame tells the page around it, four times a second and at each change. */
export type FilmNews = {
  isReady: boolean
  state: YT.PlayerState
  time: number
  seconds: number
}

export type FilmOrder =
  { do: 'listen' | 'play' | 'pause' } | { do: 'seek'; time: number } | { do: 'speed'; rate: number }
