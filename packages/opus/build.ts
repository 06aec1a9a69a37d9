import { execFileSync } from 'node:child_process'
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

// Builds libopus for WebAssembly from Debian's source package, on Debian and as root: node packages/opus/build.ts
// The result is committed, so nobody needs a compiler to use it.

const TOOLS = ['clang', 'lld', 'wasi-libc', 'libclang-rt-14-dev-wasm32']
const EXPORTS = [
  ...['malloc', 'free', 'opus_strerror'],
  ...['create', 'ctl', 'destroy'].flatMap((call) => [`opus_encoder_${call}`, `opus_decoder_${call}`]),
  ...['opus_encode', 'opus_encode_float', 'opus_decode', 'opus_decode_float'],
]
/** Surround sound, which voices have no use for. */
const LEFT_OUT = /multistream|projection|mapping_matrix/

const folder = mkdtempSync(join(tmpdir(), 'opus-'))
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
  const lists = join(folder, 'lists')
  run('mkdir', '-p', join(lists, 'partial'))
  const fromSources = [
    '-qq',
    '-o',
    `Dir::Etc::sourcelist=${list}`,
    '-o',
    'Dir::Etc::sourceparts=-',
    '-o',
    `Dir::State::lists=${lists}`,
  ]
  run('apt-get', 'install', '-y', '-qq', ...TOOLS)
  run('apt-get', 'update', ...fromSources)
  run('apt-get', 'source', '--download-only', ...fromSources, 'opus')
  run('sh', '-c', 'mkdir opus && tar xf opus_*.orig.tar.gz --strip-components=1 -C opus')

  const sources = ['celt', 'silk', 'opus'].flatMap((part) => {
    const makefile = readFileSync(join(folder, `opus/${part}_sources.mk`), 'utf8').replaceAll('\\\n', ' ')
    const lists = makefile.matchAll(/^(?:CELT|SILK|OPUS)_SOURCES(?:_FLOAT)? = (.*)$/gm)
    return [...lists].flatMap(([, files]) => files!.trim().split(/\s+/))
  })
  run(
    'clang',
    ...['--target=wasm32-wasi', '-mexec-model=reactor', '-O3', '-flto', '-msimd128'],
    ...['-DOPUS_BUILD', '-DUSE_ALLOCA', '-DHAVE_LRINT', '-DHAVE_LRINTF', '-DNDEBUG', '-DPACKAGE_VERSION=""'],
    ...['include', 'celt', 'silk', 'silk/float'].map((include) => `-Iopus/${include}`),
    ...sources.filter((file) => !LEFT_OUT.test(file)).map((file) => `opus/${file}`),
    ...EXPORTS.map((name) => `-Wl,--export=${name}`),
    ...['-Wl,--strip-all', '-o', join(import.meta.dirname, 'src/opus.wasm')],
  )
  // Whoever passes libopus on passes this on, too.
  copyFileSync(join(folder, 'opus/COPYING'), join(import.meta.dirname, 'LICENSE'))
} finally {
  rmSync(folder, { recursive: true })
}
