import type { Film } from '../films.ts'
import type { FilmNews, FilmOrder } from './messages.ts'

/**
 * A film that is drawn as it plays, so that people see and hear whether they are in step. It loads as slowly as one from
 * far away. It runs in the page of `/embed/`, and holds all that it uses.
 */
export function playFilm({ id, hue, seconds }: Film) {
  const TELLS_EVERY_MS = 250
  /** Hidden pages wake once a second. */
  const TICKS_AHEAD_S = 1.5
  const asked = new URLSearchParams(location.search)
  const canvas = document.querySelector('canvas')!
  const button = document.querySelector('button')!
  const slider = document.querySelector('input')!
  const label = document.querySelector('output')!
  const picture = canvas.getContext('2d')!
  const sound = new AudioContext()

  let isReady = false
  let state: FilmNews['state'] = -1
  let time = 0
  let rate = 1
  let at = performance.now()
  let wantsToPlay = asked.get('autoplay') === '1'
  let loading: ReturnType<typeof setTimeout> | undefined
  /** The ticks that are on their way. Without it they go silent. */
  let ticks: GainNode | undefined
  let nextTick = 0

  slider.max = String(seconds)
  button.onclick = () => (wantsToPlay ? pause() : play())
  slider.oninput = () => seek(Number(slider.value))
  canvas.onclick = button.onclick
  addEventListener('message', ({ source, origin, data }: MessageEvent<FilmOrder>) => {
    if (source !== parent || origin !== asked.get('origin')) return
    if (data.do === 'play') play()
    else if (data.do === 'pause') pause()
    else if (data.do === 'seek') seek(data.time)
    else if (data.do === 'speed') speed(data.rate)
    else tell()
  })
  setInterval(goOn, TELLS_EVERY_MS)
  requestAnimationFrame(draw)
  setTimeout(
    () => {
      isReady = true
      tell()
      if (wantsToPlay) load()
    },
    // A busy machine takes long for the rest, above all for the sound.
    between(1000, 2000) - performance.now(),
  )

  function position() {
    return state === 1 ? Math.min(seconds, time + (rate * (performance.now() - at)) / 1000) : time
  }

  function play() {
    wantsToPlay = true
    void sound.resume()
    if (state === 0) seek(0)
    else if (isReady && state !== 3) become(1)
  }

  function pause() {
    wantsToPlay = false
    if (isReady && state !== 3) become(2)
  }

  function seek(to: number) {
    time = Math.min(Math.max(0, to), seconds)
    at = performance.now()
    if (state === 0) wantsToPlay = true
    if (isReady) load()
  }

  function speed(to: number) {
    become(state)
    rate = to
    become(state)
  }

  function load() {
    clearTimeout(loading)
    become(3)
    loading = setTimeout(() => become(wantsToPlay ? 1 : 2), between(300, 1300))
  }

  function become(next: FilmNews['state']) {
    time = position()
    at = performance.now()
    state = next
    ticks?.disconnect()
    ticks = undefined
    if (state === 1) {
      ticks = new GainNode(sound, { gain: 0.3 })
      ticks.connect(sound.destination)
      nextTick = Math.ceil(time)
    }
    goOn()
  }

  function goOn() {
    if (state === 1 && position() >= seconds) {
      wantsToPlay = false
      return become(0)
    }
    for (; ticks && nextTick < position() + TICKS_AHEAD_S; nextTick++) tick(nextTick, ticks)
    tell()
  }

  /** Each ten seconds begin with a higher one. */
  function tick(second: number, output: GainNode) {
    const start = sound.currentTime + Math.max(0, second - position()) / rate
    const tone = new OscillatorNode(sound, { frequency: second % 10 === 0 ? 1760 : 880 })
    tone.connect(output)
    tone.start(start)
    tone.stop(start + 0.04)
  }

  function tell() {
    const news: FilmNews = { isReady, state, time: position(), seconds }
    const origin = asked.get('origin')
    if (origin && parent !== window) parent.postMessage(news, origin)
  }

  function draw() {
    requestAnimationFrame(draw)
    const now = position()
    const { clientWidth: width, clientHeight: height } = canvas
    Object.assign(canvas, { width, height })
    const size = Math.min(width, height)
    picture.fillStyle = `hsl(${hue} 45% 18%)`
    picture.fillRect(0, 0, width, height)
    // One round a second.
    const angle = (now % 1) * 2 * Math.PI - Math.PI / 2
    picture.fillStyle = `hsl(${hue} 80% 65%)`
    picture.beginPath()
    picture.arc(
      width / 2 + Math.cos(angle) * size * 0.4,
      height / 2 + Math.sin(angle) * size * 0.4,
      size * 0.04,
      0,
      2 * Math.PI,
    )
    picture.fill()
    picture.fillStyle = '#fff'
    picture.textAlign = 'center'
    picture.textBaseline = 'middle'
    picture.font = `${size * 0.2}px system-ui, sans-serif`
    picture.fillText(clock(now), width / 2, height / 2)
    picture.font = `${size * 0.05}px system-ui, sans-serif`
    picture.fillText(state === 3 || !isReady ? '…' : id, width / 2, height * 0.66)

    label.textContent = `${clock(now)} / ${clock(seconds)}`
    button.textContent = wantsToPlay ? '❚❚' : '▶'
    slider.value = String(now)
  }

  function clock(time: number) {
    const parts = [time / 3600, (time / 60) % 60, time % 60].map((part) => Math.floor(part))
    const [hours = 0, minutes = 0, rest = 0] = parts
    const two = (part: number) => String(part).padStart(2, '0')
    return hours ? `${hours}:${two(minutes)}:${two(rest)}` : `${minutes}:${two(rest)}`
  }

  function between(least: number, most: number) {
    return least + Math.random() * (most - least)
  }
}
