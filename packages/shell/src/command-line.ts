/** The switches that Chromium gets on its way, as `--name` or `--name=value`. */
const switches: string[] = []
for (const argument of process.argv.slice(2)) {
  // Whoever writes an address that opens us may smuggle in more arguments after it.
  if (argument.includes('://')) break
  if (/^--(headless|remote-debugging-port)(=|$)/.test(argument)) switches.push(argument)
}

/** Switches of the page engine, to be set before the application is ready. */
export const commandLine = {
  appendSwitch(name: string, value?: string): void {
    switches.push(value === undefined ? `--${name}` : `--${name}=${value}`)
  },

  hasSwitch(name: string): boolean {
    return switches.some((entry) => entry === `--${name}` || entry.startsWith(`--${name}=`))
  },
}

export function chromiumSwitches(): string[] {
  return switches.filter((entry) => entry !== '--headless')
}
