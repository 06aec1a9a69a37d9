import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { copyFile, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { findProgram } from '@brondal/shell/system/run-program.ts'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { readLastUpdateApplyRun } from '../apply-log.ts'
import {
  buildLinuxFolderCopyScript,
  buildLinuxFolderUpdateHelperScript,
  type UpdateOptions,
} from './scripts.ts'

/** All that the scripts need of a system. */
const TOOLS = 'bash chmod chown cp find flock ln mkdir mv nohup readlink rm sha256sum sleep tail'.split(' ')
/** What a stand-in does to be the program itself. */
const ITSELF = `command -p "\${0##*/}" "$@"`
/**
 * Each of these files holds just its client's version, so a half-replaced client shows itself by
 * two different contents.
 */
const FILES = ['app-info.json', 'app/package.json', 'app/main.ts', 'sounds/poke.wav']

const onLinux = test.runIf(process.platform === 'linux')

/**
 * Set anew before each test; the helpers below read them, so a test changes the target by
 * assigning `install`.
 */
let folder: string
let install: string
let source: string
let started: ChildProcess[]

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'install-'))
  // A quote, a command substitution, blanks and a letter beyond ASCII: a path that the scripts
  // fail to quote properly breaks here.
  install = join(folder, "it's $(touch x) ö")
  source = join(folder, 'brd2_update_1234567/linux-unpacked')
  started = []
  await writeClient(install, '2.0.0')
  await writeClient(source, '2.0.1')
  await mkdir(join(folder, 'tools'))
  // A program that is not in the list is missing for the scripts, unless they look it up by other
  // means than `PATH`.
  for (const name of TOOLS) await symlink(findProgram(name)!, join(folder, 'tools', name))
  // The disks of a busy machine take seconds for it.
  await standIn('sync', '')
})
afterEach(async () => {
  // Clients that wait for input would otherwise outlive the test.
  for (const child of started) child.kill('SIGKILL')
  await rm(folder, { recursive: true, force: true })
})

onLinux(
  'killed after any step, the copy leaves one version whole, and the next one ends the work',
  async () => {
    const versions: string[] = []
    // Each program that changes something is a step.
    const changing = ['rm', 'cp', 'sync', 'mv']
    // Round n kills the copy right after its nth changing program. There is no upper limit: the
    // loop ends with the first round that has more steps to wait for than the copy takes, so that
    // it finishes with 0.
    for (let step = 1; ; step++) {
      await writeFile(join(folder, 'steps'), '')
      for (const name of changing) {
        const work = name === 'sync' ? '' : ITSELF
        await standIn(
          name,
          `${work}\ncode=$?; echo >> "$TEST/steps"; mapfile steps < "$TEST/steps"
        [ \${#steps[@]} != ${step} ] || kill -9 0; exit $code`,
        )
      }
      await rm(install, { recursive: true })
      await writeClient(install, '2.0.0', ['brondal2', 'quorvelle2'])
      const code = await runCopy()
      versions.push(versionThatStarts())
      // A killed script gives null, not 0.
      if (code === 0) break

      // Puts the working tools back, so that the second copy meets only what the killed one has
      // left.
      for (const name of changing) await standIn(name, name === 'sync' ? '' : ITSELF)
      expect(await runCopy()).toBe(0)
      expect(versionThatStarts()).toBe('2.0.1')
      // No `resources.new` or `resources.old` may remain, and the former program name gets the new
      // version too.
      expect(readdirSync(install).sort()).toEqual(['brondal2', 'quorvelle2', 'resources'])
      expect(readFileSync(join(install, 'quorvelle2'), 'utf8')).toBe('2.0.1')
    }
    expect(versions.length).toBeGreaterThan(5)
    // Sorted means that once a kill leaves the new version, no later one leaves the old. The size
    // of 2 makes sure that both sides of the switch were seen.
    expect(versions).toEqual(versions.toSorted())
    expect(new Set(versions).size).toBe(2)
  },
)

// In the lost-file case `cp` still reports success, so only a check of the copied files can notice
// it, which gives code 3. The failing `mv` refuses just the rename of `resources.new`, so what was
// moved before has to be put back.
onLinux.each([
  { when: 'the disk is full', tool: 'cp', script: `${ITSELF}; exit 1`, code: 1 },
  {
    when: 'the disk loses a file',
    tool: 'cp',
    script: `${ITSELF}; rm -f resources.new/app/main.ts`,
    code: 3,
  },
  { when: 'the last rename fails', tool: 'mv', script: `[ "$2" != resources.new ] && ${ITSELF}`, code: 1 },
  { when: 'the system lacks a program', tool: 'sync', script: 'exit 127', code: 4 },
])('no version changes and nothing is left over when $when', async ({ tool, script, code }) => {
  await standIn(tool, script)
  expect(await runCopy()).toBe(code)
  expect(versionThatStarts()).toBe('2.0.0')
  expect(readdirSync(install).sort()).toEqual(['brondal2', 'resources'])
})

onLinux('nothing is copied into a folder that others share', async () => {
  await symlink('/usr/lib', join(folder, 'linked'))
  // Shared folders are reached by a trailing slash, by "..", and through a link, so comparing the
  // bare text would miss them. The last one is the folder that holds the source itself.
  for (const place of ['/opt/', '/usr/local/../lib', join(folder, 'linked'), folder]) {
    install = place
    expect(await runCopy()).toBe(1)
  }
})

/**
 * Takes the password from its input on each call, drops three options, and then runs the rest as a
 * command, except for `-v`, which only checks the password.
 */
const sudo = 'read -r word; [ "$word" = right ] || exit 1; shift 3; [ "$1" = -v ] || "$@"'
/**
 * Where the copy is killed at its very end, the exit code says 137 although the work is done, and
 * the update must still count as a success. Code 126 fails the update only if the elevation was
 * not optional.
 */
const updates = [
  { when: 'it may write there' },
  { when: 'the administrator allows it', pkexec: '"$@"' },
  { when: 'the copy is killed at its very end', pkexec: '"$@"; exit 137' },
  { when: 'people give the password', zenity: 'echo right', sudo },
  { when: 'people decline a mere repair', pkexec: 'exit 126', isOptional: true },
  { when: 'the administrator declines', pkexec: 'exit 126', fails: 'code=126 stage=auth', told: 'Declined' },
  {
    when: 'the password is wrong',
    zenity: 'echo wrong',
    sudo,
    fails: 'code=127 stage=auth',
    told: 'Declined',
  },
  { when: 'people give no password', zenity: 'exit 1', sudo, fails: 'code=126 stage=auth', told: 'Declined' },
  { when: 'the copy fails', pkexec: 'echo Full; exit 1', fails: 'code=1 stage=copy', told: 'Failed\n\nFull' },
  { when: 'the copy is killed', pkexec: 'kill -9 $$', fails: 'code=137 stage=copy', told: 'Failed' },
]
onLinux.each(updates)('the right client opens after an update when $when', async (update) => {
  const { pkexec, zenity = '', sudo, isOptional = false, fails, told } = update
  if (pkexec) await standIn('pkexec', pkexec)
  if (sudo) await standIn('sudo', sudo)
  // Fails unless the locale in use is a UTF-8 one, while `run` sets a language that is not
  // installed, so the script has to find a working one. Asked for anything but a password, it
  // stores its last argument as what people were told.
  await standIn(
    'zenity',
    `[ "$(command -p locale charmap)" = UTF-8 ] || exit 255
    [ "$1" = --password ] || { printf '%s\\n' "\${@: -1}" > "$TEST/told"; exit; }; ${zenity}`,
  )
  await runUpdate({ needsElevation: !!(pkexec || sudo), elevationOptional: isOptional })
  await soon(() => expect(read('opened')).toBe(fails ? '2.0.0 \n' : '2.0.1 --updated\n'))
  expect(read('update.log')).toContain(`RESULT run=7 status=${fails ? `failed ${fails}` : 'ok'}\n`)
  expect(read('told')).toBe(told ? `--text=${told}\n` : undefined)
  // Once is enough: the client says nothing of it any more.
  expect((await readLastUpdateApplyRun(join(folder, 'update.log')))!.report).toBe(false)
  // Scripts and unpacked files are removed after failures as well.
  expect(existsSync(join(folder, 'scripts'))).toBe(false)
  expect(existsSync(dirname(source))).toBe(false)
})

onLinux('however many files a full disk refuses, the log tells in its end how the update went', async () => {
  // The messages come to over 100,000 bytes, while the reader looks only at the last 64 KiB. It
  // needs the start line as well as the result in there. There is no dialog program in this test,
  // so nobody has been told and `report` stays true.
  await standIn('cp', `for i in {1..3000}; do echo "cp: '$i': No space left on device" >&2; done; exit 1`)
  await runUpdate()
  const outcome = { status: 'failed', code: 1, stage: 'copy', report: true }
  expect(await readLastUpdateApplyRun(join(folder, 'update.log'))).toMatchObject(outcome)
  expect(read('update.log')).toContain("'3000': No space left")
})

onLinux('clients of the install folder end before the copy and after it, and others go on', async () => {
  const [ours, others] = [await runClient(install), await runClient(source)]
  // Somebody opens the client while it is replaced.
  const opens = `command -p mkfifo "$TEST/pipe"
    "$INSTALL/brondal2" -c 'echo > "$TEST/pipe"; read < "$TEST/pipe"' & echo $! > "$TEST/late"; read < "$TEST/pipe"`
  await standIn('sync', opens)
  await runUpdate()
  expect(ours.signalCode).toBe('SIGTERM')
  expect(read('update.log')).toContain(`ending clients (TERM): ${read('late')}`)
  // Null for both means that it still runs.
  expect(others.exitCode ?? others.signalCode).toBe(null)
})

onLinux.each([
  { signal: 'SIGTERM', code: 143 },
  { signal: 'SIGKILL', code: 137 },
] as const)(
  'an update script that is ended by $signal says so, and opens the client',
  async ({ signal, code }) => {
    // Serves only as a living process that the helper waits for, which holds it up until the
    // signal comes.
    const client = await runClient(source)
    const update = runUpdate({ waitPid: client.pid! })
    await soon(() => expect(read('update.log')).toContain('update-apply start'))
    // The helper was started last, so it is the last entry. The signal goes to that one process
    // and not to its group. As SIGKILL leaves it no chance to act, the result in the log and the
    // reopened client must come from another process. The codes are 128 plus the signal's number:
    // 15 gives 143, 9 gives 137.
    started.at(-1)!.kill(signal)
    await update
    await soon(() => expect(read('opened')).toBe('2.0.0 \n'))
    expect(read('update.log')).toContain(`RESULT run=7 status=failed code=${code} stage=helper\n`)
  },
)

async function writeClient(place: string, version: string, programs = ['brondal2']): Promise<void> {
  for (const file of FILES) {
    await mkdir(dirname(join(place, 'resources', file)), { recursive: true })
    await writeFile(join(place, 'resources', file), version)
  }
  for (const name of programs) await writeFile(join(place, name), version, { mode: 0o755 })
}

/** As the program finds its application. Half of one never starts. */
function versionThatStarts(): string {
  // Between two renames there may be no `resources`, and then the old folder is what the program
  // falls back on.
  const resources = ['resources', 'resources.old'].map((name) => join(install, name)).find(existsSync)!
  const versions = new Set(FILES.map((file) => readFileSync(join(resources, file), 'utf8')))
  // Without the program this is false, and with mixed files it is 2 or more, so one check covers
  // both.
  expect(existsSync(join(install, 'brondal2')) && versions.size).toBe(1)
  return [...versions][0]!
}

async function runCopy(): Promise<number | null> {
  const script = join(folder, 'copy.sh')
  await writeFile(script, buildLinuxFolderCopyScript({ src: source, dst: install, fixOwnership: false }))
  return run(script)
}

async function runUpdate(options: Partial<UpdateOptions> = {}): Promise<number | null> {
  const scriptDir = join(folder, 'scripts')
  // Fails if the folder exists, so a test can call this a second time only after the helper has
  // removed it.
  await mkdir(scriptDir)
  const [copyScript, script] = [join(scriptDir, 'copy.sh'), join(scriptDir, 'apply.sh')]
  await writeFile(copyScript, buildLinuxFolderCopyScript({ src: source, dst: install, fixOwnership: false }))
  // In place of the program: it tells which version it would start.
  const appExe = join(folder, 'open')
  await writeFile(
    appExe,
    `#!/bin/bash\necho "$(< "$INSTALL/resources/app-info.json") $*" > "$TEST/opened"\n`,
    { mode: 0o755 },
  )
  await writeFile(
    script,
    buildLinuxFolderUpdateHelperScript({
      src: source,
      dst: install,
      appExe,
      copyScript,
      scriptDir,
      updateLog: join(folder, 'update.log'),
      runId: '7',
      extractRoot: dirname(source),
      waitPid: 0,
      needsElevation: false,
      elevationOptional: false,
      messages: { elevationDenied: 'Declined', updateFailedTitle: 'Update', updateFailed: 'Failed' },
      ...options,
    }),
  )
  return run(script)
}

/** In a group of its own, as a power cut would end it. */
async function run(script: string): Promise<number | null> {
  // The language is none that the system has installed.
  const variables = { PATH: join(folder, 'tools'), TEST: folder, INSTALL: install, LC_ALL: 'xx_XX.UTF-8' }
  const env = { ...process.env, ...variables }
  const child = spawn('/bin/bash', [script], { env, detached: true, stdio: 'ignore' })
  started.push(child)
  await once(child, 'exit')
  return child.exitCode
}

/** Any program that runs from there under the client's name. */
async function runClient(place: string): Promise<ChildProcess> {
  const program = join(place, 'brondal2')
  // A real copy, since a link or a script would run as the system's bash and not as a program from
  // this folder. `read` then waits on the open pipe and keeps it alive.
  await copyFile(findProgram('bash')!, program)
  const client = spawn(program, ['-c', 'read'], { stdio: ['pipe', 'ignore', 'ignore'] })
  started.push(client)
  return client
}

async function standIn(name: string, script: string): Promise<void> {
  const path = join(folder, 'tools', name)
  // The tool may be a link to the system's own program, and writing without removing it first
  // would go through the link.
  await rm(path, { force: true })
  await writeFile(path, `#!/bin/bash\n${script}\n`, { mode: 0o755 })
}

function read(name: string): string | undefined {
  const path = join(folder, name)
  // A missing file gives undefined instead of throwing, which also lets a test state that nobody
  // was told anything.
  return existsSync(path) ? readFileSync(path, 'utf8') : undefined
}
