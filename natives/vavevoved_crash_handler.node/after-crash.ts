import { spawn } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { release } from 'node:os'
import { text } from 'node:stream/consumers'

// A program of its own, which outlives the watched process and sees to what remains of it. On Windows it is there from
// the beginning, and waits here until the pipe ends.
const [dump = '', component, startedAt, successCommand = '', errorCommand = ''] = process.argv.slice(2)
if ((await text(process.stdin)) === '') {
  try {
    if (existsSync(dump)) removeEnvironment()
    else writeFileSync(dump, record(), { mode: 0o600 })
    run(successCommand, '%crash_path%', dump)
  } catch (error) {
    run(errorCommand, '%error_message%', (error as Error).message)
  }
}

/** Node.js leaves it out as it was told, except when the memory was full while no script ran. */
function removeEnvironment(): void {
  const { environmentVariables, ...report } = JSON.parse(readFileSync(dump, 'utf8'))
  if (environmentVariables) writeFileSync(dump, JSON.stringify(report, null, 2))
}

/** Nothing could be asked any more, so it says little. */
function record(): string {
  return [
    `component: ${component}`,
    `runtime: Node.js ${process.versions.node}`,
    `system: ${process.platform} ${process.arch} ${release()}`,
    `started: ${startedAt}`,
    `ended: ${new Date().toISOString()}`,
    '',
  ].join('\n')
}

function run(command: string, placeholder: string, value: string): void {
  const words = splitCommand(command).map((word) =>
    word.replace(placeholder, () => Buffer.from(value).toString('base64')),
  )
  const [program = '', ...args] = words
  spawn(program, args, { detached: true, stdio: ['ignore', 'inherit', 'inherit'] })
    .on('error', (error) => console.error(`${value}\n${program}: ${error.message}`))
    .unref()
}

/** Words with white space or quotes stand in double quotes, and a quote in them has a backslash before it. */
function splitCommand(command: string): string[] {
  return [...command.matchAll(/"((?:\\"|[^"])*)"|(\S+)/g)].map(
    ([, quoted, plain]) => plain ?? quoted!.replaceAll('\\"', '"'),
  )
}
