import type { plugins as german } from '../de/plugins.ts'

export const plugins: Record<keyof typeof german, string> = {
  'plugins.allow': 'Allow…',
  'plugins.allowAct': 'Allow everything',
  'plugins.allowQuestion':
    'Allow “{name}” everything? It can then do all that you can do yourself: read and change all your files, start programs and read your passwords. Only allow this if you trust the plugin.',
  'plugins.confine': 'No longer allow',
  'plugins.crashed': 'It has crashed ({signal}). Usually too little memory was left.',
  'plugins.cutOff': 'It has left the program.',
  'plugins.downloadBegins': 'Starting the plugin download…',
  'plugins.downloading': 'Downloading the plugin…',
  'plugins.entryOutside': 'The module “{entry}” is not in the folder of the plugin.',
  'plugins.exited': 'It has ended itself (code {code}).',
  'plugins.holdsLink': 'In its folder, “{link}” leads out of it. Delete that, or install the plugin again.',
  'plugins.installing': 'Installing the plugin…',
  'plugins.invalidId':
    'Invalid plugin id {id} (allowed: A-Z, a-z, 0-9, ".", "_", "-"; at most 64 characters)',
  'plugins.isUnfenced': 'May do everything',
  'plugins.noManifest': 'This is no plugin: “manifest.json” is missing or invalid.',
  'plugins.notRunning': 'Not running: {reason}',
  'plugins.notRunningLine': 'The plugin “{name}” is not running: {reason}',
  'plugins.notSaved': 'The plugin cannot be saved ({reason}). Check whether the disk has space left.',
  'plugins.openFailed': 'The window of “{name}” cannot be opened.',
  'plugins.pathMissing': 'Plugin path not found',
  'plugins.refused.process': 'Not allowed: {resource}',
  'plugins.refused.program': 'Not allowed: starting the program “{resource}”',
  'plugins.refused.read': 'Not allowed: reading “{resource}”',
  'plugins.refused.socket': 'Not allowed: connecting to “{resource}”',
  'plugins.refused.write': 'Not allowed: changing “{resource}”',
  'plugins.silent': 'It has not answered for {seconds} seconds.',
  'plugins.tooSlow': 'It was not done after {seconds} seconds.',
  'plugins.unsupported': 'Only folders or .zip are supported',
}
