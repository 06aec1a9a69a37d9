import { execFileSync } from 'node:child_process'
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const TOOLS = ['clang', 'lld', 'wasi-libc', 'libclang-rt-14-dev-wasm32']

/**
 * Compiles a C library for WebAssembly from its Debian source package, on Debian and as root. `compile` finds the
 * sources in the folder `<name>` of the one it gets, and answers the compiler's arguments for them.
 */
export function buildWasm(
  name: string,
  results: { wasm: string; license: string },
  exported: readonly string[],
  compile: (folder: string) => string[],
): void {
  const folder = mkdtempSync(join(tmpdir(), `${name}-`))
  const run = (command: string, ...args: string[]) =>
    execFileSync(command, args, {
      cwd: folder,
      stdio: 'inherit',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  try {
    // The sources are on the same server as the packages, under a list of their own.
    const list = join(folder, 'sources.list')
    writeFileSync(list, 'deb-src http://deb.debian.org/debian bookworm main\n')
    mkdirSync(join(folder, 'lists/partial'), { recursive: true })
    const fromSources = [
      '-qq',
      ...['-o', `Dir::Etc::sourcelist=${list}`, '-o', 'Dir::Etc::sourceparts=-'],
      ...['-o', `Dir::State::lists=${join(folder, 'lists')}`],
    ]
    run('apt-get', 'install', '-y', '-qq', ...TOOLS)
    run('apt-get', 'update', ...fromSources)
    run('apt-get', 'source', '--download-only', ...fromSources, name)
    run('sh', '-c', `mkdir ${name} && tar xf ${name}_*.orig.tar.gz --strip-components=1 -C ${name}`)
    run(
      'clang',
      ...['--target=wasm32-wasi', '-mexec-model=reactor', '-O3', '-flto', '-msimd128'],
      ...compile(folder),
      ...exported.map((call) => `-Wl,--export=${call}`),
      ...['-Wl,--strip-all', '-o', results.wasm],
    )
    // Whoever passes the library on passes this on, too.
    copyFileSync(join(folder, name, 'COPYING'), results.license)
  } finally {
    rmSync(folder, { recursive: true })
  }
}
