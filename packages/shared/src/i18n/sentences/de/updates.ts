import { PRODUCT } from '../../../product.ts'
/** What happens when a new version is installed. */
export const updates = {
  'updates.cutOff':
    'Das letzte Update wurde unterbrochen. Installiert ist jetzt Version {version}. Protokoll: {log}',
  'updates.damaged':
    'Update-Download ist beschädigt oder verändert (SHA-256-Prüfsumme stimmt nicht). Update abgebrochen.',
  'updates.holdsLink':
    'Im Update-Paket führt „{link}“ aus ihm heraus. Es wurde nicht installiert, die bisherige Version bleibt.',
  'updates.incomplete': 'Download unvollständig ({received}/{total} Bytes). Bitte erneut versuchen.',
  'updates.noChecksum': 'Update-Info enthält eine ungültige SHA-256-Prüfsumme. Update abgebrochen.',
  'updates.noClient': `Im Update-Paket ist kein ${PRODUCT.name}, das sich installieren lässt. Die bisherige Version bleibt.`,
  'updates.noRoom':
    'Für das Update fehlen {megabytes} MB freier Speicherplatz in {path}. Schaffe Platz und versuche es noch einmal.',
  'updates.noSetupProgram':
    'Der Installer wurde nicht gefunden. Bitte Brondal2-Setup.exe neben die portable Version legen.',
  'updates.notFromMaker':
    'Version {version} stammt nicht vom Hersteller deines Clients und wird darum nicht installiert.',
  'updates.notInstalled':
    'Das Update ließ sich nicht installieren. Die bisherige Version ist unverändert.\n\nProtokoll: {log}',
  'updates.otherSystem': 'Das Update-Paket ist für ein anderes Betriebssystem. Die bisherige Version bleibt.',
  'updates.wrongVersion':
    'Im Update-Paket ist Version {version}, die deine nicht ersetzen kann. Die bisherige Version bleibt.',
}
