/*
 * Sends a large file to a voice server and fetches it again, and measures what both cost this
 * process. The server is a child process, so its work and memory stay out of the figures. The
 * download asks for the file that the upload left in the channel, so their order is fixed. Both
 * run inside the same watcher, which samples memory and takes the active time of the event loop.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { downloadChannelFile, uploadChannelFile } from '../src/server/channel-files/transfers.ts'
import { openTestSession } from '../src/session/test-session.ts'
import { FOLLOWERS } from '../src/subjects.ts'

const MEGABYTES = 2_048
const VOICE_SERVER = fileURLToPath(import.meta.resolve('@brondal/voice-server/testing/server-process.ts'))

/** A film goes up and comes down again, while the main loop has to carry voices and everything else. */
export default async function measure() {
  const folder = mkdtempSync(join(tmpdir(), 'channel-files-'))
  const film = join(folder, 'film')
  writeFileSync(film, '')
  // This sets the length without writing 2 GB of data. The file reads as zeros.
  truncateSync(film, MEGABYTES * 2 ** 20)
  const server = fork(VOICE_SERVER, [join(folder, 'server')])
  // The server tells its port in its first message, and nothing can connect before that.
  const [{ port }] = await once(server, 'message')
  const { session, service, connect } = openTestSession('Ada', FOLLOWERS)
  try {
    await connect(port)
    // Until everything that follows a connect is done.
    await delay(3_000)
    const place = { channelId: 'ch-1', path: '/' }
    const up = await watch(() => uploadChannelFile(session, { ...place, sourcePath: film }))
    const down = await watch(() =>
      downloadChannelFile(session, { ...place, name: 'film', destinationPath: join(folder, 'copy') }),
    )
    return [
      { name: 'work of the main loop for an upload', value: up.loopMs, unit: 'ms a MB', aim: 'under 0.1' },
      { name: 'the same for a download', value: down.loopMs, unit: 'ms a MB', aim: 'under 0.1' },
      {
        name: 'memory for a file of 2 GB',
        value: Math.max(up.megabytes, down.megabytes),
        unit: 'MB',
        aim: 'under 100',
      },
    ]
  } finally {
    await service.disconnect()
    server.kill()
    await once(server, 'exit')
    rmSync(folder, { recursive: true })
  }
}

/**
 * Set by the first transfer and kept for the second, so both peaks are compared with the memory
 * before the upload.
 */
let restingMegabytes = 0

async function watch(transfer: () => Promise<void>) {
  const usedMegabytes = () => process.memoryUsage.rss() / 2 ** 20
  restingMegabytes ||= usedMegabytes()
  let most = 0
  const timer = setInterval(() => {
    most = Math.max(most, usedMegabytes())
  }, 200)
  // Given to the second call, this yields the difference alone. Time that the loop spends waiting
  // for events is not active: 102.4 ms for 2,048 MB are 0.05 ms a MB.
  const before = performance.eventLoopUtilization()
  await transfer()
  const { active } = performance.eventLoopUtilization(before)
  clearInterval(timer)
  return { loopMs: active / MEGABYTES, megabytes: most - restingMegabytes }
}
