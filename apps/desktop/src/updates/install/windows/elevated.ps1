# Starts a program as the administrator. Answers nothing when people decline.
function Start-Elevated([string]$program, [string]$arguments, [string]$folder, [string]$style) {
  $start = New-Object Diagnostics.ProcessStartInfo $program, $arguments
  $start.WorkingDirectory = $folder
  $start.WindowStyle = $style
  $start.UseShellExecute = $true
  $start.Verb = 'runas'
  try {
    return [Diagnostics.Process]::Start($start)
  } catch {
    # The words change with the language of the system, the number does not.
    if ($_.Exception.GetBaseException().NativeErrorCode -eq 1223) { return $null }
    throw
  }
}
