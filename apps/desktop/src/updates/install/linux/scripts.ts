import { readFileSync } from 'node:fs'
import { join } from 'node:path'

type CopyOptions = {
  /** The unpacked client. */
  src: string
  /** The installed one. */
  dst: string
  /** Gives the install to root, so that no other program of the user can change it. */
  fixOwnership: boolean
}

export type UpdateOptions = {
  src: string
  dst: string
  appExe: string
  copyScript: string
  /** Both scripts lie in it, and it goes with them. */
  scriptDir: string
  updateLog: string
  runId: string
  /** What the package was unpacked to. It goes in any case. */
  extractRoot: string | null
  waitPid: number
  needsElevation: boolean
  elevationOptional: boolean
  messages: { elevationDenied: string; updateFailedTitle: string; updateFailed: string }
}

export const buildLinuxFolderCopyScript = ({ src, dst, fixOwnership }: CopyOptions): string =>
  script('copy.sh', {
    SRC: src,
    DST: dst,
    FIX_OWNERSHIP: flag(fixOwnership),
    APPLICATION: 'app/package.json',
  })

export const buildLinuxFolderUpdateHelperScript = (options: UpdateOptions): string =>
  script('update.sh', {
    SRC: options.src,
    DST: options.dst,
    APP_EXE: options.appExe,
    COPY_SCRIPT: options.copyScript,
    SCRIPT_DIR: options.scriptDir,
    UPD_LOG: options.updateLog,
    RUN_ID: options.runId,
    EXTRACT_ROOT: options.extractRoot ?? '',
    WAIT_PID: String(Math.trunc(options.waitPid)),
    NEEDS_ELEVATION: flag(options.needsElevation),
    ELEVATION_OPTIONAL: flag(options.elevationOptional),
    ELEVATION_DENIED: options.messages.elevationDenied,
    UPDATE_FAILED_TITLE: options.messages.updateFailedTitle,
    UPDATE_FAILED: options.messages.updateFailed,
  })

/** One word of a shell, whatever stands in it. */
const shQuote = (value: string): string => `'${value.replaceAll("'", `'"'"'`)}'`

function script(name: string, values: Record<string, string>): string {
  const lines = Object.entries(values).map(([variable, value]) => `${variable}=${shQuote(value)}\n`)
  return `#!/bin/bash\n${lines.join('')}\n${readFileSync(join(import.meta.dirname, name), 'utf8')}`
}

const flag = (value: boolean) => (value ? '1' : '0')
