import type { Delay } from './punctual.ts'

self.onmessage = ({ data: { id, ms } }: MessageEvent<Delay>) => {
  setTimeout(() => self.postMessage(id), ms)
}
