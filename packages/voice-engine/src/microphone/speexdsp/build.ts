import { execFileSync } from 'node:child_process'
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

// Builds SpeexDSP's echo canceller for WebAssembly from Debian's source package, on Debian and as root:
// node packages/voice-engine/src/microphone/speexdsp/build.ts
// The result is committed, so nobody needs a compiler to use it.

const TOOLS = ['clang', 'lld', 'wasi-libc', 'libclang-rt-14-dev-wasm32']
const SOURCES = ['mdf', 'preprocess', 'filterbank', 'fftwrap', 'smallft']
const EXPORTS = [
  ...['malloc', 'speex_echo_state_init', 'speex_echo_ctl', 'speex_echo_cancellation'],
  ...['speex_preprocess_state_init', 'speex_preprocess_ctl', 'speex_preprocess_run'],
]
const HEADERS = {
  'config.h': '#define FLOATING_POINT\n#define USE_SMALLFT\n#define EXPORT\n#define OS_SUPPORT_CUSTOM\n',
  'speexdsp_config_types.h': [
    '#include <stdint.h>',
    ...['int16', 'uint16', 'int32', 'uint32'].map((type) => `typedef ${type}_t spx_${type}_t;`),
  ].join('\n'),
  // There is nowhere to write its warnings to.
  'os_support_custom.h': [
    ...['FATAL', 'WARNING', 'WARNING_INT', 'NOTIFY'].map((call) => `#define OVERRIDE_SPEEX_${call}`),
    'static inline void _speex_fatal(const char *text, const char *file, int line) { __builtin_trap(); }',
    'static inline void speex_warning(const char *text) {}',
    'static inline void speex_warning_int(const char *text, int value) {}',
    'static inline void speex_notify(const char *text) {}',
  ].join('\n'),
}

const folder = mkdtempSync(join(tmpdir(), 'speexdsp-'))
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
  run('apt-get', 'source', '--download-only', ...fromSources, 'speexdsp')
  run('sh', '-c', 'mkdir speexdsp && tar xf speexdsp_*.orig.tar.gz --strip-components=1 -C speexdsp')

  for (const [name, text] of Object.entries(HEADERS)) writeFileSync(join(folder, name), text)
  run(
    'clang',
    ...['--target=wasm32-wasi', '-mexec-model=reactor', '-O3', '-flto', '-msimd128', '-DHAVE_CONFIG_H'],
    ...['-I.', '-Ispeexdsp/include', '-Ispeexdsp/libspeexdsp'],
    ...SOURCES.map((name) => `speexdsp/libspeexdsp/${name}.c`),
    ...EXPORTS.map((name) => `-Wl,--export=${name}`),
    ...['-Wl,--strip-all', '-o', join(import.meta.dirname, 'speexdsp.wasm')],
  )
  // Whoever passes SpeexDSP on passes this on, too.
  copyFileSync(join(folder, 'speexdsp/COPYING'), join(import.meta.dirname, 'LICENSE'))
} finally {
  rmSync(folder, { recursive: true })
}
