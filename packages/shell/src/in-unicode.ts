import { spawnSync } from 'node:child_process'

/**
 * For programs that people hand files to. Where the system's language is not installed or not set, Chromium crashes when
 * they drop one with an "ä" in its name, and dialogs write "?" for it. They speak that language all the same.
 */
export function inUnicode(): NodeJS.ProcessEnv {
  const { status, stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' })
  if (status !== 0 || stdout.trim() === 'UTF-8') return {}
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env
  return { LC_ALL: 'C.UTF-8', LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG }
}
