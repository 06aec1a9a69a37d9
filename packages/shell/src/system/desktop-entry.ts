/** The command of an Exec line: each argument arrives at the program exactly as it is given here. */
export function desktopExec(command: string[]): string {
  return command.map(quoted).join(' ')
}

function quoted(argument: string): string {
  const inQuotes = argument.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')
  return `"${desktopText(inQuotes)}"`
}

/** Texts of an entry know escapes of their own, which are read before the quotes of an Exec line. */
export function desktopText(text: string): string {
  return text.replaceAll('\\', '\\\\').replaceAll('\n', '\\n').replaceAll('\r', '\\r').replaceAll('\t', '\\t')
}
