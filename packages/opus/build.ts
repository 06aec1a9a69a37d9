import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildWasm } from '../../scripts/wasm.ts'

// Builds libopus, on Debian and as root: node packages/opus/build.ts
// The result is committed, so nobody needs a compiler to use it.

const EXPORTS = [
  ...['malloc', 'free', 'opus_strerror'],
  ...['create', 'ctl', 'destroy'].flatMap((call) => [`opus_encoder_${call}`, `opus_decoder_${call}`]),
  ...['opus_encode', 'opus_encode_float', 'opus_decode', 'opus_decode_float'],
]
/** Surround sound, which voices have no use for. */
const LEFT_OUT = /multistream|projection|mapping_matrix/

const results = {
  wasm: join(import.meta.dirname, 'src/opus.wasm'),
  license: join(import.meta.dirname, 'LICENSE'),
}
buildWasm('opus', results, EXPORTS, (folder) => {
  const sources = ['celt', 'silk', 'opus'].flatMap((part) => {
    const makefile = readFileSync(join(folder, `opus/${part}_sources.mk`), 'utf8').replaceAll('\\\n', ' ')
    const lists = makefile.matchAll(/^(?:CELT|SILK|OPUS)_SOURCES(?:_FLOAT)? = (.*)$/gm)
    return [...lists].flatMap(([, files]) => files!.trim().split(/\s+/))
  })
  return [
    ...['-DOPUS_BUILD', '-DUSE_ALLOCA', '-DHAVE_LRINT', '-DHAVE_LRINTF', '-DNDEBUG', '-DPACKAGE_VERSION=""'],
    ...['include', 'celt', 'silk', 'silk/float'].map((include) => `-Iopus/${include}`),
    ...sources.filter((file) => !LEFT_OUT.test(file)).map((file) => `opus/${file}`),
  ]
})
