import { existsSync } from 'node:fs'
import { constants } from 'node:os'
import { dirname, join } from 'node:path'

/** The shared libraries that stand beside the modules, each after those that it needs. */
const LINUX_PRELOAD_LIBS = [
  'libabsl_string_view.so.20240722',
  'libabsl_bad_optional_access.so.20240722',
  'libabsl_throw_delegate.so.20240722',
  'libwebrtc-audio-processing-1.so.3',
]

/** Lets a module find the shared libraries that stand beside it. */
export function prepareLinuxNativeLibraryPath(moduleFile: string): void {
  if (process.platform !== 'linux') return
  const folder = dirname(moduleFile)
  const known = (process.env.LD_LIBRARY_PATH ?? '').split(':').filter(Boolean)
  if (!known.includes(folder)) {
    process.env.LD_LIBRARY_PATH = known.length ? `${folder}:${process.env.LD_LIBRARY_PATH}` : folder
  }
  for (const library of LINUX_PRELOAD_LIBS.map((name) => join(folder, name))) {
    if (existsSync(library)) preload(library)
  }
}

function preload(library: string): void {
  const { RTLD_NOW = 2, RTLD_GLOBAL = 256 } = constants.dlopen
  try {
    process.dlopen({ exports: {} }, library, RTLD_NOW | RTLD_GLOBAL)
  } catch {
    // A plain library is no module, so this always complains. What is really missing, the module itself tells.
  }
}
