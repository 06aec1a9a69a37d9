/** The switches that Chromium gets on its way, as `--name` or `--name=value`. */
const switches = switchesIn(process.argv.slice(2))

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

/**
 * Those that people may give the application for Chromium. Whoever writes an address that opens us may smuggle in
 * more arguments after it, so a switch counts only before everything that is none.
 */
export function switchesIn(args: string[]): string[] {
  const others = args.findIndex((argument) => !/^--?\w/.test(argument))
  const leading = others === -1 ? args : args.slice(0, others)
  return leading.filter((argument) => /^--(headless|remote-debugging-port)(=|$)/.test(argument))
}
