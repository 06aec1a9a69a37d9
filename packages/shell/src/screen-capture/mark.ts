import { randomBytes } from 'node:crypto'

/**
 * Chromium captures the window that has this in its name, and asks nobody. It is another one for each start: nobody can
 * call a window so to be seen.
 */
export const MARK = `capture-${process.pid}-${randomBytes(12).toString('hex')}:`

/** Of the screens, Chromium takes the first one. In a Wayland session that is the one which people have chosen there. */
export const captureSwitches = (): string[] => [
  `--auto-select-window-capture-source-by-title=${MARK}`,
  '--auto-select-screen-capture-source',
]

/** Whose mark a name has, and how it reads without. */
export function readMark(name: string): { processId: number; rest: string } | undefined {
  const [mark, processId] = name.match(/^capture-(\d+)-[0-9a-f]{24}:/) ?? []
  return mark ? { processId: Number(processId), rest: name.slice(mark.length) } : undefined
}

/**
 * How something is called that has our mark, or that of a program which was ended in the midst of a capture. Others may
 * still need theirs.
 */
export function nameBefore(name: string): string | undefined {
  const mark = readMark(name)
  return mark && (mark.processId === process.pid || !isRunning(mark.processId)) ? mark.rest : undefined
}

function isRunning(processId: number): boolean {
  try {
    return process.kill(processId, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH'
  }
}
