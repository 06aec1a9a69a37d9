import { type ChildProcess, execFile, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { promisify } from 'node:util'
import { installOnDebian } from './debian.ts'

const run = promisify(execFile)

/** Tests that need a sound server are left out without it. */
export const hasPulseAudio = () => spawnSync('pulseaudio', ['--version']).status === 0

export function ensurePulseAudio(): void {
  if (process.platform !== 'linux') return
  if (!hasPulseAudio()) installOnDebian('pulseaudio')
  if (!hasPulseAudio())
    console.warn('PulseAudio is not installed: nothing is tried out with real sound devices.')
}

export type Headset = {
  /** Makes it the headset of a program that is started with these. */
  env: { PULSE_SERVER: string; PULSE_SINK: string; PULSE_SOURCE: string }
  unplug(): Promise<void>
}

/**
 * A PulseAudio of a test's own. Its devices exist only there. It may be started again after an end, and clients find it
 * at the same address.
 *
 *     const sound = newSoundServer()
 *     await sound.start()
 *     const { env } = await sound.plugHeadset('ada')
 */
export function newSoundServer() {
  const folder = mkdtempSync(join(tmpdir(), 'brondal-sound-'))
  const socket = join(folder, 'native')
  const address = `unix:${socket}`
  // Nothing of the machine's own sound server, and nothing left behind.
  const env = {
    ...process.env,
    HOME: folder,
    XDG_RUNTIME_DIR: folder,
    PULSE_RUNTIME_PATH: folder,
    PULSE_STATE_PATH: folder,
    PULSE_SERVER: address,
  }
  let server: ChildProcess | null = null

  /** Also when a test fails before its end. */
  function cleanUp(): void {
    server?.kill('SIGKILL')
    rmSync(folder, { recursive: true, force: true })
  }
  process.once('exit', cleanUp)

  async function pactl(...args: string[]): Promise<string> {
    const { stdout } = await run('pactl', args, { env })
    return stdout.trim()
  }
  const load = (module: string, ...args: string[]) => pactl('load-module', module, ...args)
  const headsetEnv = (name: string): Headset['env'] => ({
    PULSE_SERVER: address,
    PULSE_SINK: `${name}-ears`,
    PULSE_SOURCE: `${name}-mouth`,
  })

  /** SIGSTOP lets it hang, SIGCONT go on. */
  async function signal(name: 'SIGKILL' | 'SIGSTOP' | 'SIGCONT'): Promise<void> {
    const ended = name === 'SIGKILL' && server && once(server, 'exit')
    server?.kill(name)
    await ended
    if (ended) server = null
  }

  return {
    address,
    pactl,
    signal,
    /** For a program that starts before its headset is plugged. */
    headsetEnv,

    async start(): Promise<void> {
      rmSync(socket, { force: true })
      const listen = `module-native-protocol-unix socket=${socket} auth-anonymous=1`
      const args = ['-n', '--daemonize=no', '--use-pid-file=no', '--exit-idle-time=-1', '-L', listen]
      // With -C it ends when nobody can type commands any more: also when this process is killed.
      server = spawn('pulseaudio', ['-C', ...args], { env, stdio: ['pipe', 'ignore', 'ignore'] })
      while (!existsSync(socket)) {
        if (server.exitCode !== null) throw new Error('PulseAudio did not start.')
        await delay(10)
      }
    },

    /**
     * What is played on the sink "ada-voice" is what the microphone "ada-mouth" hears. What the speakers "ada-ears" play
     * comes from the source "ada-ears.monitor".
     */
    async plugHeadset(name: string): Promise<Headset> {
      const loadSink = (sink: string) =>
        load(
          'module-null-sink',
          `sink_name=${sink}`,
          `sink_properties=device.description=${sink}`,
          'rate=48000',
          // With rewinds, a device that was idle starts up to two seconds late.
          'norewinds=1',
        )
      const modules = [
        await loadSink(`${name}-ears`),
        await loadSink(`${name}-voice`),
        await load(
          'module-remap-source',
          `source_name=${name}-mouth`,
          `source_properties=device.description=${name}-mouth`,
          `master=${name}-voice.monitor`,
        ),
      ]
      return {
        env: headsetEnv(name),
        async unplug() {
          for (const module of modules.reverse()) await pactl('unload-module', module)
        },
      }
    },

    async close(): Promise<void> {
      await signal('SIGKILL')
      cleanUp()
      process.off('exit', cleanUp)
    },
  }
}
export type SoundServer = ReturnType<typeof newSoundServer>
