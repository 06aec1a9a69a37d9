import { runPowerShell } from '../system/powershell.ts'
import type { SystemDialogs } from './questions.ts'

/** The dialogs of Windows. */
export const windowsDialogs: SystemDialogs = {
  async ask(question) {
    const pressed = await runDialog(ASK, question)
    return pressed === '' ? question.cancelButton : Number(pressed)
  },

  async chooseFiles(question) {
    const filter = question.filters.flatMap(({ name, extensions }) => [
      name.replaceAll('|', '/'),
      extensions.map((extension) => `*.${extension}`).join(';'),
    ])
    const paths = await runDialog(CHOOSE_FILES, { ...question, filter: filter.join('|') })
    return paths.split('\n').filter(Boolean)
  },
}

async function runDialog(script: string, given: object): Promise<string> {
  const end = await runPowerShell(FORMS + script, given)
  if (end.code !== 0) throw new Error(end.errors.trim() || 'The dialog could not be shown.')
  return end.output
}

/** The owner brings a dialog before the windows of the application, which belong to another program. */
const FORMS = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
[Windows.Forms.Application]::EnableVisualStyles()
$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }
`

const ASK = `
$form = New-Object Windows.Forms.Form -Property @{
  Text = $given.title; Font = [Drawing.SystemFonts]::MessageBoxFont; TopMost = $true
  FormBorderStyle = 'FixedDialog'; StartPosition = 'CenterScreen'; MinimizeBox = $false; MaximizeBox = $false
  AutoSize = $true; AutoSizeMode = 'GrowAndShrink'; Padding = New-Object Windows.Forms.Padding 12
}
$rows = New-Object Windows.Forms.FlowLayoutPanel -Property @{
  FlowDirection = 'TopDown'; WrapContents = $false; AutoSize = $true; Dock = 'Fill'
}
$form.Controls.Add($rows)
foreach ($text in @($given.message, $given.detail)) {
  if ($text) {
    $rows.Controls.Add((New-Object Windows.Forms.Label -Property @{
      Text = $text; UseMnemonic = $false; AutoSize = $true; MaximumSize = New-Object Drawing.Size 460, 0
      Margin = New-Object Windows.Forms.Padding 3, 3, 3, 12
    }))
  }
}
$line = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; WrapContents = $false; Anchor = 'Right' }
$rows.Controls.Add($line)
$script:pressed = ''
$number = 0
foreach ($label in $given.buttons) {
  $button = New-Object Windows.Forms.Button -Property @{
    Text = $label; UseMnemonic = $false; AutoSize = $true; Tag = $number
  }
  $button.Add_Click({ $script:pressed = [string]$this.Tag; $this.FindForm().Close() })
  $line.Controls.Add($button)
  if ($number -eq $given.defaultButton) { $form.AcceptButton = $button; $form.ActiveControl = $button }
  if ($number -eq $given.cancelButton) { $form.CancelButton = $button }
  $number++
}
[void]$form.ShowDialog($owner)
Answer $script:pressed
`

const CHOOSE_FILES = `
if ($given.purpose -eq 'openFolder') {
  $dialog = New-Object Windows.Forms.FolderBrowserDialog -Property @{
    Description = $given.title; SelectedPath = $given.folder
  }
} else {
  $kind = if ($given.purpose -eq 'saveFile') { 'SaveFileDialog' } else { 'OpenFileDialog' }
  $dialog = New-Object "Windows.Forms.$kind" -Property @{
    Title = $given.title; Filter = $given.filter; InitialDirectory = $given.folder; FileName = $given.fileName
  }
  if ($given.several) { $dialog.Multiselect = $true }
}
if ($dialog.ShowDialog($owner) -eq 'OK') {
  $paths = if ($given.purpose -eq 'openFolder') { $dialog.SelectedPath } else { $dialog.FileNames }
  Answer (@($paths) -join [char]10)
}
`
