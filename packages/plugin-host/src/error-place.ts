import { once } from 'node:events'
import { sep } from 'node:path'
import { Readable, Writable } from 'node:stream'
import { pathToFileURL } from 'node:url'

/** Where in the plugin's folder an error comes from, such as "main.js:12". Empty when nothing tells. */
export async function errorPlace(error: unknown, folder: string): Promise<string> {
  const place = placeInStack(error, folder)
  if (place || !(error instanceof SyntaxError)) return place
  await tellPlaceOfSyntax(error)
  return placeInStack(error, folder)
}

function placeInStack(error: unknown, folder: string): string {
  const address = pathToFileURL(folder + sep).href
  const inFolder = [address, folder + sep].map(RegExp.escape).join('|')
  const place = new RegExp(`(${inFolder})(.+?):(\\d+)`).exec(Object(error).stack)
  if (!place) return ''
  const [, start, file, line] = place
  return `${start === address ? decodeURIComponent(file!) : file}:${line}`
}

/** Of a module that cannot be read, Node knows the line, and writes it into the error only for those who type. */
async function tellPlaceOfSyntax(error: SyntaxError): Promise<void> {
  const { start } = await import('node:repl')
  const output = new Writable({ write: (_text, _encoding, next) => next() })
  const typed = start({
    input: Readable.from(['\n']),
    output,
    eval: (_code, _context, _file, done) => done(error, null),
  })
  await once(typed, 'exit')
}
