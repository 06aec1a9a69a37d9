import type { OpenTray } from './contract.ts'
import { runTrayProgram } from './tray-program.ts'

export const openWindowsTray: OpenTray = (_name, ...given) =>
  runTrayProgram(
    ['powershell.exe', '-NoLogo', '-NoProfile', '-NonInteractive', '-STA', '-Command', SCRIPT],
    given,
  )

// PowerShell's own reader would block the icon while it waits. Each picture becomes an icon once: Windows has few of
// them to give.
const SCRIPT = `
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
function Tell([string]$text) { [Console]::Out.WriteLine($text); [Console]::Out.Flush() }
$menu = New-Object Windows.Forms.ContextMenuStrip
$tray = New-Object Windows.Forms.NotifyIcon
$tray.ContextMenuStrip = $menu
$tray.add_DoubleClick({ Tell 'clicked' })
$icons = @{}
function IconOf([string]$png) {
  if (-not $icons[$png]) {
    $stream = New-Object IO.MemoryStream (,[Convert]::FromBase64String($png))
    $icons[$png] = [Drawing.Icon]::FromHandle((New-Object Drawing.Bitmap $stream).GetHicon())
  }
  $icons[$png]
}
function Show-Change($change) {
  if ($change.tooltip) { $tray.Text = $change.tooltip.Substring(0, [Math]::Min(63, $change.tooltip.Length)) }
  if ($change.image) { $tray.Icon = IconOf $change.image }
  if ($change.entries) {
    $menu.Items.Clear()
    for ($place = 0; $place -lt $change.entries.Count; $place++) {
      $entry = $change.entries[$place]
      if (-not $entry) { [void]$menu.Items.Add('-'); continue }
      $item = $menu.Items.Add($entry.label.Replace('&', '&&'))
      $item.Enabled = $entry.isEnabled
      $item.Tag = $place
      $item.add_Click({ param($chosen) Tell $chosen.Tag })
    }
  }
}
$reader = New-Object IO.StreamReader ([Console]::OpenStandardInput())
$script:line = $reader.ReadLineAsync()
$timer = New-Object Windows.Forms.Timer
$timer.Interval = 50
$timer.add_Tick({
  while ($script:line.IsCompleted) {
    if ($null -eq $script:line.Result) {
      $tray.Visible = $false
      [Windows.Forms.Application]::Exit()
      return
    }
    $json = [Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($script:line.Result))
    Show-Change ($json | ConvertFrom-Json)
    if (-not $tray.Visible) { $tray.Visible = $true; Tell 'ready' }
    $script:line = $reader.ReadLineAsync()
  }
})
$timer.Start()
[Windows.Forms.Application]::Run()
`
