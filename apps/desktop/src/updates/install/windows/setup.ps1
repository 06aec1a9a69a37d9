$ErrorActionPreference = 'Stop'
if (-not (Start-Elevated $Program $Arguments $Folder 'Normal')) { exit 1223 }
