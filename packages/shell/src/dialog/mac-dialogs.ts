import { runProgram } from '../system/run-program.ts'
import type { SystemDialogs } from './questions.ts'

/** The dialogs of macOS, through its script language. */
export const macDialogs: SystemDialogs = {
  async ask(question) {
    if (question.buttons.length > 3) throw new Error('The system has no question with so many buttons.')
    const pressed = await runScript<string | null>(ASK, question)
    return pressed === null ? question.cancelButton : question.buttons.indexOf(pressed)
  },

  async chooseFiles(question) {
    return (await runScript<string[] | null>(CHOOSE_FILES, question)) ?? []
  },
}

/** What a script works on reaches it as data, so no text is ever read as script. Null means cancelled. */
async function runScript<T>(script: string, given: object): Promise<T | null> {
  const end = await runProgram('osascript', ['-l', 'JavaScript', '-e', script, JSON.stringify(given)])
  if (end.code === 0) return JSON.parse(end.output)
  if (end.errors.includes('(-128)')) return null
  throw new Error(end.errors.trim() || 'The dialog could not be shown.')
}

const ASK = `
function run([text]) {
  const { kind, message, detail, buttons, defaultButton, cancelButton } = JSON.parse(text)
  const app = Application.currentApplication()
  app.includeStandardAdditions = true
  app.activate()
  const answer = app.displayAlert(message, {
    message: detail,
    as: { error: 'critical', warning: 'warning' }[kind] || 'informational',
    buttons,
    defaultButton: defaultButton + 1,
    ...(buttons.length > 1 && { cancelButton: cancelButton + 1 }),
  })
  return JSON.stringify(answer.buttonReturned)
}`

const CHOOSE_FILES = `
function run([text]) {
  const { purpose, several, title, folder, fileName, filters } = JSON.parse(text)
  const app = Application.currentApplication()
  app.includeStandardAdditions = true
  app.activate()
  const place = { withPrompt: title, defaultLocation: Path(folder) }
  if (purpose === 'saveFile') {
    return JSON.stringify([String(app.chooseFileName({ ...place, defaultName: fileName }))])
  }
  const extensions = filters.flatMap((filter) => filter.extensions)
  const ofType = extensions.includes('*') ? {} : { ofType: extensions }
  const options = { ...place, multipleSelectionsAllowed: several }
  const chosen = purpose === 'openFolder' ? app.chooseFolder(options) : app.chooseFile({ ...options, ...ofType })
  return JSON.stringify([chosen].flat().map(String))
}`
