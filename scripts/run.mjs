// The one entry of `npm start`, `npm test` and whatever `npm run` can do. It runs on whatever Node.js the machine has,
// also on the twelfth: it installs what is missing, then hands over to the runtime that the application brings along.
import { spawn, spawnSync } from 'node:child_process'
import { closeSync, existsSync, openSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
/** Says what belongs here. Whoever installs that has it locked. */
const lockfile = join(root, 'package-lock.json')
const runtime = join(root, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node')

/**
 * What the package "node" would fetch with an install script, which some people have turned off. It is another version
 * than ours: npx would take ours from our packages, where npm is about to remove it.
 */
const NEWER_NODE = [
  process.platform === 'darwin' && process.arch === 'arm64' ? 'node-bin' : 'node',
  process.platform === 'win32' ? 'win' : process.platform,
  `${process.arch}@22`,
].join('-')

/** The npm of Node.js 12 and 14 has no "npm exec". */
const BY_NEWER_NPM = [
  'npx',
  '--yes',
  '--loglevel=error',
  `--package=${NEWER_NODE}`,
  '--package=npm@11',
  '--',
  'npm',
]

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
child.on('exit', (code) => process.exit(code === null ? 1 : code))

function installWhatIsMissing() {
  if (isInstalled()) return

  console.log('Installing what is missing …')
  const lock = openSync(lockfile)
  // Two installs at once would take the files away from under each other. Systems without "flock" let them.
  spawnSync('flock', ['3'], { stdio: ['ignore', 'ignore', 'ignore', lock] })
  if (!isInstalled()) install(lock)
  closeSync(lock)
}

function install(lock) {
  // With NODE_ENV=production or omit=optional, npm would leave out what builds the pages.
  const words = ['ci', '--include=dev', '--include=optional', '--no-audit', '--no-fund', '--loglevel=error']
  const env = { ...process.env, PATH: withoutOurs(process.env.PATH) }
  const [command, ...wordsBefore] = isOld(env) ? BY_NEWER_NPM : ['npm']
  const npm = spawnSync(command, [...wordsBefore, ...words], {
    cwd: root,
    // It has the lock as well: after Ctrl+C, it goes on for a moment.
    stdio: ['inherit', 'inherit', 'inherit', lock],
    shell: process.platform === 'win32',
    env,
  })
  if (npm.status === 0 && existsSync(runtime)) return
  console.error(
    npm.status === 0
      ? 'npm has run no install scripts, and these fetch Node.js. Start once more with npm_config_ignore_scripts=false.'
      : 'The packages could not be installed: see above. Is the npm registry reachable?',
  )
  process.exitCode = 1
}

/** Once our runtime is there, npm puts it before that of the machine. The npm of Debian runs only on that of Debian. */
function withoutOurs(path) {
  const folders = path.split(delimiter)
  return folders.filter((folder) => !folder.endsWith(join('node_modules', '.bin'))).join(delimiter)
}

/** There, npm would leave out the binaries of packages that need a newer Node.js, and say nothing. */
function isOld(env) {
  const version = String(spawnSync('node', ['--version'], { env }).stdout).slice(1)
  const [major, minor] = version.split('.').map(Number)
  return major < 20 || major === 21 || minor < { 20: 19, 22: 12 }[major]
}

/** npm notes at the end of each install what is there, whoever has asked for it. Packages for other systems are not. */
function isInstalled() {
  try {
    const [wanted, installed] = [lockfile, join(root, 'node_modules', '.package-lock.json')].map(
      (path) => JSON.parse(readFileSync(path, 'utf8')).packages,
    )
    return (
      existsSync(runtime) &&
      Object.entries(wanted).every(([path, { version, optional, os, cpu }]) =>
        path in installed
          ? installed[path].version === version
          : path === '' || (optional && !isForThisSystem(path, os, cpu)),
      )
    )
  } catch {
    return false
  }
}

/** Whoever has typed "npm install" with an old Node.js lacks such packages. Its npm also forgets which are for musl. */
function isForThisSystem(path, os = [], cpu = []) {
  return os.includes(process.platform) && cpu.includes(process.arch) && !path.includes('musl')
}
