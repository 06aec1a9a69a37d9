/** What happens when a new version is installed. */
export const updates = {
  'updates.cutOff':
    'Das letzte Update wurde unterbrochen. Installiert ist jetzt Version {version}. Protokoll: {log}',
  'updates.noRoom':
    'Für das Update fehlen {megabytes} MB freier Speicherplatz in {path}. Schaffe Platz und versuche es noch einmal.',
  'updates.noSetupProgram':
    'Der Installer wurde nicht gefunden. Bitte Brondal2-Setup.exe neben die portable Version legen.',
  'updates.notInstalled':
    'Das Update ließ sich nicht installieren. Die bisherige Version ist unverändert.\n\nProtokoll: {log}',
}
