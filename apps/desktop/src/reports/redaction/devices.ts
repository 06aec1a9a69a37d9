import { deviceToken, type RedactionContext } from './tokens.ts'

/** How the system reaches a device, and whether by Bluetooth: that may be what is wrong, and names nobody. */
const KIND = String.raw`(?:(?:ma-)?[a-z]{2,9}-(?:in|out|sink|source):(?:(?:alsa|bluez)_[a-z]+\.)?|(?:alsa|bluez)_[a-z]+\.)`
/** With the name that stands after it in brackets, and may hold some itself. */
const DEVICE = new RegExp(
  String.raw`\b(${KIND})([^\s"'()<>]*[^\s"'()<>.,:;])(?: \((?!was ).{1,200}?\)(?=$| \[| — ))?`,
  'gi',
)
/** What people have chosen may have been kept by its name alone. */
const CHOICE = new RegExp(
  [
    '(?<= falling back to default ).+$',
    String.raw`(?<= preferred (?:in|out)put ").{1,200}(?=" \(native opened )`,
    String.raw`(?<= (?:in|out)put device (?:id )?| \[requested | — requested )(?!${KIND}|id |\(default\)).{1,200}?(?= → | means the system default|\]$| is not available$)`,
  ].join('|'),
  'gi',
)
const HARDWARE_ADDRESS = /(?<![\da-f])[\da-f]{2}([:_-])(?:[\da-f]{2}\1){4}[\da-f]{2}(?![\da-f])/gi

/** People's headsets bear their names, and each has an address that no other has. */
export function redactDevices(line: string, context: RedactionContext): string {
  return line
    .replace(CHOICE, (choice) => deviceToken(context, choice))
    .replace(DEVICE, (_, kind: string, device: string) => kind + deviceToken(context, kind + device))
    .replace(HARDWARE_ADDRESS, (address) => deviceToken(context, address))
}
