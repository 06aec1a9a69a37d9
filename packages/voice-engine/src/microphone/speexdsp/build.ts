/*
 * Writes the headers that the C sources need, names the sources and the functions to export, and
 * leaves compiling to buildWasm. The wasm file lands beside speexdsp.ts, which reads it from there
 * by name.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildWasm } from '../../../../../scripts/wasm.ts'

// Builds SpeexDSP's echo canceller, on Debian and as root: node packages/voice-engine/src/microphone/speexdsp/build.ts
// The result is committed, so nobody needs a compiler to use it.

const SOURCES = ['mdf', 'preprocess', 'filterbank', 'fftwrap', 'smallft']
/**
 * speexdsp.ts calls these by name, so a function that it begins to use belongs here too.
 */
const EXPORTS = [
  ...['malloc', 'speex_echo_state_init', 'speex_echo_ctl', 'speex_echo_cancellation'],
  ...['speex_preprocess_state_init', 'speex_preprocess_ctl', 'speex_preprocess_run'],
]
/**
 * HAVE_CONFIG_H makes the sources include config.h, which in turn asks for the custom support
 * header. Each integer type becomes a line such as typedef int16_t spx_int16_t. A fatal error
 * traps, which JavaScript sees as an exception, while warnings vanish.
 */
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

const results = {
  wasm: join(import.meta.dirname, 'speexdsp.wasm'),
  license: join(import.meta.dirname, 'LICENSE'),
}
buildWasm('speexdsp', results, EXPORTS, (folder) => {
  for (const [name, text] of Object.entries(HEADERS)) writeFileSync(join(folder, name), text)
  return [
    ...['-DHAVE_CONFIG_H', '-I.', '-Ispeexdsp/include', '-Ispeexdsp/libspeexdsp'],
    ...SOURCES.map((name) => `speexdsp/libspeexdsp/${name}.c`),
  ]
})
