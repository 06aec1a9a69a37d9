/** The switches that Chromium gets on its way, as `--name` or `--name=value`. */
const switches = process.argv
  .slice(2)
  .filter((argument) => /^--(headless|remote-debugging-port)(=|$)/.test(argument))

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
