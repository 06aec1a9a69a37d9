import { createVoice } from '../src/voice-thread/start.ts'
import { keysOf } from './voice-clients.ts'

// The voices of a server in a process of their own, so that all its threads count as its work, and nobody else's.

const PORT = 29_987
const CHANNEL = 1
const BUSY_MS = 250
const REST_MS = 100

export type ServerOrder = 'count work' | 'be busy'
export type ServerNews = { port: number } | { work: NodeJS.CpuUsage }

const voice = createVoice()
const nothing = () => {}
voice.open(
  { family: 'IPv4', address: '127.0.0.1', port: PORT },
  {
    pass_on: nothing,
    find_whisper_listeners: async () => [],
    whispered_to_nobody: nothing,
    spoke: nothing,
    measured: nothing,
    logged: console.error,
  },
)
for (let id = 1; id <= Number(process.argv[2]); id += 1) {
  const rest = { isPerson: true, talkPower: 0, neededTalkPower: 0, isDeaf: false }
  voice.changed(id, { channelId: CHANNEL, crowd: String(id), ...rest })
  voice.connectLine(id, keysOf(id, 'server'))
}
process.send!({ port: PORT } satisfies ServerNews)
process.on('disconnect', () => process.exit())
process.on('message', (order: ServerOrder) => {
  if (order === 'be busy') beBusy()
  else process.send!({ work: process.cpuUsage() } satisfies ServerNews)
})

/** As when a crowd comes at once. */
function beBusy(): void {
  const since = performance.now()
  while (performance.now() - since < BUSY_MS);
  setTimeout(beBusy, REST_MS)
}
