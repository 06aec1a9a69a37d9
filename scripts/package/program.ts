import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { constants, copyFile, mkdir, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'

const run = promisify(execFile)

const START_SCRIPT = join(import.meta.dirname, 'start-program.cjs')
const POSTJECT = join(import.meta.dirname, '../../node_modules/postject/dist/cli.js')
const CACHE = join(import.meta.dirname, '../../node_modules/.cache/programs')
/** Where Node.js looks for a script inside of itself. */
const PLACE = ['NODE_SEA_BLOB', '--sentinel-fuse', 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2']

const OPTIONS = {
  disableExperimentalSEAWarning: true,
  // Any other program of the user would open a debugger in it. And nobody reads what is experimental.
  execArgv: ['--disable-sigusr1', '--disable-warning=ExperimentalWarning'],
}

/** Writes the program that people start: our Node.js with the start script inside. It is the same for all versions. */
export async function writeProgram(path: string): Promise<void> {
  const hash = createHash('sha256').update(`${process.version} ${process.arch} ${JSON.stringify(OPTIONS)}`)
  const kept = join(
    CACHE,
    hash
      .update(await readFile(START_SCRIPT))
      .digest('hex')
      .slice(0, 16),
  )
  try {
    await copyFile(kept, path, constants.COPYFILE_FICLONE)
  } catch {
    await mkdir(CACHE, { recursive: true })
    await makeProgram(kept)
    await copyFile(kept, path, constants.COPYFILE_FICLONE)
  }
}

async function makeProgram(path: string): Promise<void> {
  const folder = await mkdtemp(`${path}-`)
  try {
    const [options, blob, program] = ['options.json', 'blob', 'program'].map((name) =>
      join(folder, name),
    ) as [string, string, string]
    await writeFile(options, JSON.stringify({ main: START_SCRIPT, output: blob, ...OPTIONS }))
    await run(process.execPath, ['--experimental-sea-config', options])
    await copyFile(process.execPath, program)
    const isMac = process.platform === 'darwin'
    // macOS runs no program that has changed since it was signed.
    if (isMac) await run('codesign', ['--remove-signature', program])
    const segment = isMac ? ['--macho-segment-name', 'NODE_SEA'] : []
    const [name = '', ...place] = PLACE
    await run(process.execPath, [POSTJECT, program, name, blob, ...place, ...segment])
    if (isMac) await run('codesign', ['--sign', '-', program])
    await rename(program, path)
  } finally {
    await rm(folder, { recursive: true })
  }
}
