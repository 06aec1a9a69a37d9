import { type ProgramEnd, type RunOptions, runProgram } from './run-program.ts'

/**
 * Runs one of our fixed scripts. What it works on comes as `$given`, over standard input: a value can be any
 * text without ever being read as script, and appears on no command line. `Answer` gives a text back.
 */
export async function runPowerShell(
  script: string,
  given: unknown,
  options: Pick<RunOptions, 'signal'> = {},
): Promise<ProgramEnd> {
  const end = await runProgram('powershell.exe', [...ARGUMENTS, PRELUDE + script], {
    ...options,
    input: `${Buffer.from(JSON.stringify(given)).toString('base64')}\n`,
  })
  return { ...end, output: Buffer.from(end.output, 'base64').toString('utf8') }
}

const ARGUMENTS = ['-NoLogo', '-NoProfile', '-NonInteractive', '-STA', '-Command']

// Base64 in both directions: the console's code page would damage everything beyond ASCII.
const PRELUDE = `
$ErrorActionPreference = 'Stop'
$utf8 = New-Object Text.UTF8Encoding $false
$given = $utf8.GetString([Convert]::FromBase64String([Console]::In.ReadLine())) | ConvertFrom-Json
function Answer([string]$text) { [Console]::Out.Write([Convert]::ToBase64String($utf8.GetBytes($text))) }
`
