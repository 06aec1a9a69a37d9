# Runs as the user while the client is closed: waits for its end, has the copy script replace it, and opens it again.
$ErrorActionPreference = 'Stop'
$copy = '-NoProfile -ExecutionPolicy Bypass -WindowStyle Hidden -File "{0}"' -f $CopyScript

# The clients that run from the install folder. Those of other folders are let be.
function Stop-Clients {
  $names = @($ClientNames) + (Split-Path -Leaf $AppExe) | ForEach-Object { $_ -replace '\.exe$' }
  Get-Process -Name $names -ErrorAction SilentlyContinue |
    Where-Object { $_.Path -and $_.Path.StartsWith("$Destination\", 'OrdinalIgnoreCase') } |
    ForEach-Object {
      Stop-Process -InputObject $_ -Force -ErrorAction SilentlyContinue
      $_.WaitForExit(5000) | Out-Null
    }
}

function Copy-Client([bool]$isElevated) {
  $process = if ($isElevated) { Start-Elevated $PowerShell $copy $env:TEMP 'Hidden' }
  else { Start-Process $PowerShell $copy -WindowStyle Hidden -PassThru }
  if (-not $process) { throw $ElevationDenied }
  # Without it, the exit code is gone with the process.
  $process.Handle | Out-Null
  $process.WaitForExit()
  return $process.ExitCode
}

$arguments = @{}
try {
  Wait-Process -Id $WaitPid -ErrorAction SilentlyContinue
  Stop-Clients
  $code = Copy-Client $NeedsElevation
  # Some files may belong to the administrator, though the folder does not.
  if ($code -eq 5 -and -not $NeedsElevation) { $code = Copy-Client $true }
  if ($code -ne 0) { throw $UpdateFailed }
  # Who opened the client during the copy got the old version, and the new one would hand over to it.
  Stop-Clients
  $arguments = @{ ArgumentList = '--updated' }
} catch {
  Add-Content -LiteralPath $Log -Encoding UTF8 -Value "[apply] $_" -ErrorAction SilentlyContinue
  Add-Type -AssemblyName System.Windows.Forms
  [Windows.Forms.MessageBox]::Show("$_", $UpdateFailedTitle, 'OK', 'Error') | Out-Null
}
Start-Process -FilePath $AppExe @arguments
Remove-Item -LiteralPath $ScriptFolder -Recurse -Force -ErrorAction SilentlyContinue
