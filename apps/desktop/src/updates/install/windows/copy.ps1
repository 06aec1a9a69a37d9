# Puts the client in $Source in the place of the one in $Destination, as the user or as the administrator. New files grow
# beside the old ones, and two renames do the rest.
$ErrorActionPreference = 'Stop'
$resources = "$Destination\resources"
$new = "$Destination\resources.new"
$old = "$Destination\resources.old"

function Remove-Tree([string]$folder) {
  if (-not (Test-Path -LiteralPath $folder)) { return }
  # What its links lead to stays.
  $env:BRD_FOLDER = $folder
  & cmd.exe /d /c 'rd /s /q "%BRD_FOLDER%"'
}

# Also of an earlier run that was killed.
function Clear-Leftovers {
  if (-not (Test-Path -LiteralPath $resources)) { [IO.Directory]::Move($old, $resources) }
  Remove-Tree $old
  Remove-Tree $new
}

function Invoke-Robocopy([string[]]$switches, [int]$highestCode) {
  # Past the cache of the system, which a power cut would lose. Links are made below.
  & robocopy.exe "$Source\resources" $new /E /XJ /J /R:3 /W:1 /NFL /NDL /NJH /NJS /NC /NS /NP @switches | Out-Null
  if ($LASTEXITCODE -gt $highestCode) { throw "robocopy failed with exit code $LASTEXITCODE" }
}

try {
  if (-not (Test-Path -LiteralPath "$Source\resources\$Application")) { throw "Update source missing: $Source" }
  if (-not (Test-Path -LiteralPath $Destination)) { throw "Install folder missing: $Destination" }
  Clear-Leftovers
  try {
    Invoke-Robocopy @() 7
    # It would copy something now if anything was missing.
    Invoke-Robocopy @('/L') 0

    # Links of Windows name their target in full, so they name the place that it will have.
    $links = "$new\app\node_modules\@brondal"
    New-Item -ItemType Directory -Force -Path $links | Out-Null
    foreach ($package in Get-ChildItem -LiteralPath "$new\app\packages" -Directory) {
      $env:BRD_LINK = "$links\$($package.Name)"
      $env:BRD_TARGET = "$resources\app\packages\$($package.Name)"
      & cmd.exe /d /c 'mklink /J "%BRD_LINK%" "%BRD_TARGET%"' | Out-Null
      if ($LASTEXITCODE -ne 0) { throw "No link could be made: $env:BRD_LINK" }
    }

    # Any program starts any application. Shortcuts of the former name start it, too.
    foreach ($name in $ClientNames) {
      if (-not (Test-Path -LiteralPath "$Destination\$name")) { continue }
      Copy-Item -LiteralPath "$Source\$($ClientNames[0])" -Destination "$Destination\$name.new"
      [IO.File]::Replace("$Destination\$name.new", "$Destination\$name", [NullString]::Value)
    }
    [IO.Directory]::Move($resources, $old)
    [IO.Directory]::Move($new, $resources)
  } finally {
    Clear-Leftovers
  }
} catch {
  Add-Content -LiteralPath $Log -Encoding UTF8 -Value "[copy] $_"
  if ($_.Exception.GetBaseException() -is [UnauthorizedAccessException]) { exit 5 }
  exit 1
}
