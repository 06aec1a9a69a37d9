import path from 'node:path'
import { inUnicode } from '../in-unicode.ts'
import { findProgram, type ProgramEnd, runProgram } from '../system/run-program.ts'
import type { XWindow } from '../system/x-server.ts'
import { keepAboveOnX11 } from '../system/x11-windows.ts'
import type { FileFilter, Question, SystemDialogs } from './questions.ts'

/** The dialogs of the desktop, through the small program that it has for them. They stay above the parent. */
export function linuxDialogs(parent?: XWindow): SystemDialogs | undefined {
  if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) return undefined
  const isKde = process.env.XDG_CURRENT_DESKTOP?.includes('KDE')
  const program = isKde ? findProgram('kdialog', 'zenity') : findProgram('zenity', 'kdialog')
  if (!program) return undefined
  const attached = parent ? [`--attach=${parent}`] : []
  // On a Wayland desktop they would open anywhere, since only windows of X can be above ours.
  const besideParent = parent ? { GDK_BACKEND: 'x11', QT_QPA_PLATFORM: 'xcb' } : {}
  const run = (args: string[]) =>
    runProgram(program, [...attached, ...args], {
      env: { ...process.env, ...inUnicode(), ...besideParent },
      // Zenity forgets it for the windows in which people choose files.
      started: (dialog) => parent && keepAboveOnX11(dialog, parent),
    })
  return path.basename(program) === 'zenity' ? zenity(run) : kdialog(run)
}

type Run = (args: string[]) => Promise<ProgramEnd>

function zenity(run: Run): SystemDialogs {
  return {
    async ask(question) {
      const { buttons, defaultButton, cancelButton } = question
      const cancelIsDefault = defaultButton === cancelButton
      const others = [...buttons.keys()].filter((button) => button !== cancelButton)
      const accept = cancelIsDefault ? others[0] : defaultButton
      const extras = others.filter((button) => button !== accept)
      const label = (button: number) => buttons[button]!.replaceAll('_', '__')
      const end = await run([
        ...(accept === undefined
          ? [ZENITY_KINDS[question.kind], `--ok-label=${buttons[cancelButton]}`]
          : ['--question', `--ok-label=${label(accept)}`, `--cancel-label=${label(cancelButton)}`]),
        ...extras.map((button) => `--extra-button=${label(button)}`),
        ...(accept !== undefined && cancelIsDefault ? ['--default-cancel'] : []),
        '--no-markup',
        `--title=${question.title}`,
        `--text=${wholeMessage(question)}`,
      ])
      if (succeeded(end)) return accept ?? cancelButton
      return extras.find((button) => label(button) === end.output.trim()) ?? cancelButton
    },

    async chooseFiles({ purpose, several, title, folder, fileName, filters }) {
      const end = await run([
        '--file-selection',
        `--title=${title}`,
        `--filename=${path.join(folder, '/', fileName)}`,
        // No path holds this, whatever its files are called.
        '--separator=//',
        ...(several ? ['--multiple'] : []),
        ...(purpose === 'saveFile' ? ['--save', '--confirm-overwrite'] : []),
        ...(purpose === 'openFolder' ? ['--directory'] : filters.map(zenityFilter)),
      ])
      return succeeded(end) ? end.output.replace(/\n$/, '').split(/\/\/(?=\/)/) : []
    },
  }
}

const ZENITY_KINDS = {
  none: '--info',
  info: '--info',
  question: '--info',
  warning: '--warning',
  error: '--error',
}

function zenityFilter(filter: FileFilter): string {
  // It tells capitals from small letters.
  const extensions = filter.extensions.flatMap((extension) => [
    extension.toLowerCase(),
    extension.toUpperCase(),
  ])
  return `--file-filter=${filter.name.replaceAll('|', '/')} | ${patterns([...new Set(extensions)])}`
}

function kdialog(run: Run): SystemDialogs {
  return {
    async ask(question) {
      const { buttons, defaultButton, cancelButton } = question
      const others = [...buttons.keys()].filter(
        (button) => button !== cancelButton && button !== defaultButton,
      )
      // It has three buttons at most, and the first is its default.
      const order = [...new Set([defaultButton, ...others, cancelButton])]
      if (order.length > 3 || (order.length > 1 && defaultButton === cancelButton)) {
        throw new Error('The system has no such question.')
      }
      const labels = order.length === 1 ? ['--ok-label'] : ['--yes-label', '--no-label', '--cancel-label']
      const end = await run([
        `--title=${question.title}`,
        ...order.map((button, place) => `${labels[place]}=${buttons[button]!.replaceAll('&', '&&')}`),
        kdialogKind(question.kind, order.length),
        richText(wholeMessage(question)),
      ])
      if (succeeded(end)) return defaultButton
      return order.length === 3 && end.code === 1 ? order[1]! : cancelButton
    },

    async chooseFiles({ purpose, several, title, folder, fileName, filters }) {
      const command = {
        openFiles: '--getopenfilename',
        openFolder: '--getexistingdirectory',
        saveFile: '--getsavefilename',
      }
      const filter = filters.map(
        ({ name, extensions }) => `${name.replace(/[()\n]/g, ' ')} (${patterns(extensions)})`,
      )
      const end = await run([
        `--title=${title}`,
        ...(several ? ['--multiple', '--separate-output'] : []),
        command[purpose],
        path.join(folder, fileName),
        ...(purpose === 'openFolder' ? [] : [filter.join('\n')]),
      ])
      return succeeded(end) ? end.output.split('\n').filter(Boolean) : []
    },
  }
}

function kdialogKind(kind: Question['kind'], buttons: number): string {
  const isGrave = kind === 'warning' || kind === 'error'
  if (buttons > 1) return `--${isGrave ? 'warning' : ''}yesno${buttons === 3 ? 'cancel' : ''}`
  if (kind === 'error') return '--error'
  return isGrave ? '--sorry' : '--msgbox'
}

/** Always marked as rich text: else the program would guess, by what a message looks like. */
function richText(text: string): string {
  const escaped = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('\\', '\\\\')
  return `<qt>${escaped.replaceAll('\n', '<br>')}</qt>`
}

function wholeMessage({ message, detail }: Question): string {
  return detail ? `${message}\n\n${detail}` : message
}

function patterns(extensions: string[]): string {
  return extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`)).join(' ')
}

/** False when the person has declined. */
function succeeded({ code, errors }: ProgramEnd): boolean {
  const declined = code === 1 || code === 2
  if (code === 0) return true
  if (declined && !/cannot open display|could not connect to display/i.test(errors)) return false
  throw new Error(errors.trim() || 'The dialog could not be shown.')
}
