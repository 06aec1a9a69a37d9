// The one entry of `npm start`, `npm test` and whatever `npm run` can do. It runs on whatever Node.js the machine has:
// it installs what is missing, then hands over to the runtime that the application brings along.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
/** Holds the process id of the install that runs. */
const installing = join(root, '.installing')
const runtime = join(root, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node')

installWhatIsMissing()
if (process.exitCode) process.exit()
const [task, ...args] = process.argv.slice(2)
const child = spawn(runtime, ['--disable-sigusr1', join(root, 'scripts', `${task}.ts`), ...args], {
  cwd: root,
  stdio: 'inherit',
  env: {
    ...process.env,
    PATH: join(root, 'node_modules', '.bin') + delimiter + process.env.PATH,
    // Everything that we start keeps its scripts compiled there, which saves much of each later start.
    NODE_COMPILE_CACHE: join(root, 'node_modules', '.cache', 'compiled'),
  },
})
const shell = process.ppid
// Who ends npm alone ends only the shell between us, which tells us nothing.
const watch = setInterval(() => {
  if (process.env.npm_lifecycle_event && process.ppid !== shell) process.emit('SIGTERM', 'SIGTERM')
}, 500)
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    clearInterval(watch)
    // The terminal sends Ctrl+C to the child as well: it decides how to end, we only wait for it.
    if (signal !== 'SIGINT') child.kill(signal)
  })
}
child.on('exit', (code) => process.exit(code ?? 1))

function installWhatIsMissing() {
  if (isInstalled()) return

  // Two installs at once would take the files away from under each other.
  const release = waitForOtherInstalls()
  try {
    if (isInstalled()) return
    console.log('Installing what is missing …')
    // With NODE_ENV=production, npm would leave out what builds the pages.
    const npm = spawnSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
      cwd: root,
      stdio: 'inherit',
      shell: process.platform === 'win32',
    })
    if (npm.status === 0 && existsSync(runtime)) return
    console.error(
      npm.status === 0
        ? 'npm has run no install scripts, and these fetch Node.js. Start once more with npm_config_ignore_scripts=false.'
        : 'The packages could not be installed: see above. Is the npm registry reachable?',
    )
    process.exitCode = 1
  } finally {
    release()
  }
}

/** npm notes at the end of each install what is there, whoever has asked for it. Packages for other systems are not. */
function isInstalled() {
  try {
    const [wanted, installed] = ['package-lock.json', 'node_modules/.package-lock.json'].map(
      (path) => JSON.parse(readFileSync(join(root, path), 'utf8')).packages,
    )
    return (
      existsSync(runtime) &&
      Object.entries(wanted).every(([path, { version, optional }]) =>
        path in installed ? installed[path].version === version : optional || path === '',
      )
    )
  } catch {
    return false
  }
}

function waitForOtherInstalls() {
  for (;;) {
    try {
      writeFileSync(installing, String(process.pid), { flag: 'wx' })
      return () => rmSync(installing)
    } catch (error) {
      if (error.code !== 'EEXIST') throw error
      if (!isRunning(readFileSync(installing, 'utf8'))) rmSync(installing, { force: true })
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300)
    }
  }
}

function isRunning(pid) {
  try {
    return process.kill(Number(pid), 0)
  } catch {
    return false
  }
}
