export type Weather = { kbps?: number; queueMs?: number; delayMs?: number; lostShare?: number }

/** A line to somebody, with a queue before its narrowest place. What finds no room there is lost. */
export function createWeather(deliver: (packet: Buffer) => void) {
  let weather: Weather = {}
  let freeAt = 0
  let random = 1

  return {
    change(to: Weather): void {
      weather = to
    },
    send(packet: Buffer): void {
      const { kbps = 1_000_000, queueMs = 300, delayMs = 10, lostShare = 0 } = weather
      random = (random * 48_271) % 0x7fffffff
      const now = performance.now()
      const begin = Math.max(now, freeAt)
      if (random / 0x7fffffff < lostShare || begin - now > queueMs) return
      freeAt = begin + (packet.length * 8) / kbps
      const copy = Buffer.from(packet)
      setTimeout(() => deliver(copy), freeAt - now + delayMs)
    },
  }
}
