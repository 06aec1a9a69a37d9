import { runPowerShell } from '@brondal/shell/system/powershell.ts'

/** What a shortcut of Windows starts. */
export type Shortcut = { file: string; target: string; description: string }

export type ShortcutFiles = {
  read(files: string[]): Promise<Shortcut[]>
  /** Changes only these. Answers the files that could not be written. */
  retarget(shortcuts: Shortcut[]): Promise<string[]>
}

/** The desktop's own object for them: the older one for scripts damages paths that hold letters of other languages. */
const OPEN = `
$desktop = New-Object -ComObject Shell.Application
function Open([string]$file) {
  return $desktop.NameSpace((Split-Path -Parent $file)).ParseName((Split-Path -Leaf $file)).GetLink
}
`

export const shortcutFiles: ShortcutFiles = {
  read: (files) =>
    ask(
      `${OPEN}
      $found = @(foreach ($file in $given) {
        try {
          $link = Open $file
          @{ file = $file; target = $link.Path; description = $link.Description }
        } catch {}
      })
      Answer (ConvertTo-Json -Compress $found)`,
      files,
    ),
  retarget: (shortcuts) =>
    ask(
      `${OPEN}
      $failed = @(foreach ($shortcut in $given) {
        try {
          $link = Open $shortcut.file
          $link.Path = $shortcut.target
          if ($shortcut.description) { $link.Description = $shortcut.description }
          $link.SetIconLocation($shortcut.target, 0)
          $link.Save()
        } catch { $shortcut.file }
      })
      Answer (ConvertTo-Json -Compress $failed)`,
      shortcuts,
    ),
}

async function ask<Answer>(script: string, given: unknown): Promise<Answer> {
  const { code, output, errors } = await runPowerShell(script, given)
  if (code !== 0) throw new Error(errors.trim() || `PowerShell ended with ${code}`)
  return JSON.parse(output)
}
