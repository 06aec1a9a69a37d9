import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { getIntlLocale, t } from '../i18n/language.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'

// What comes of all this, every window hears from the main process.

export async function installPluginFrom(kind: 'zip' | 'folder'): Promise<void> {
  const title = t(kind === 'zip' ? 'extensions.installZip' : 'extensions.installFolder')
  const path = await brondalInvoke(
    'app.showOpenDialog',
    kind === 'zip' ? { title, filters: [{ name: title, extensions: ['zip'] }] } : { title, directory: true },
  )
  if (typeof path === 'string') await brondalInvoke('plugins.install', path)
}

/** What a plugin may do with the permissions of its manifest. Others let it do nothing. */
const DEEDS = new Map<string, TextKey>([
  ['connection.move', 'plugins.may.move'],
  ['connection.nickname', 'plugins.may.rename'],
  ['voice.whisper', 'plugins.may.whisper'],
  ['voice.sound', 'plugins.may.sound'],
  ['voice.volume', 'plugins.may.volume'],
  ['voice.spatial', 'plugins.may.place'],
  ['connection.read', 'plugins.may.see'],
  ['events.connection', 'plugins.may.see'],
  ['events.talk', 'plugins.may.see'],
  ['events.mute', 'plugins.may.see'],
])

export async function switchPlugin(plugin: PluginListEntry): Promise<void> {
  const { id, enabled } = plugin
  if (enabled) await brondalInvoke('plugins.disable', id)
  else if (await isAllowed(plugin)) await brondalInvoke('plugins.enable', id)
}

/** Before a plugin may do more than people know of, they read what that is. */
async function isAllowed({ id, name, permissions }: PluginListEntry): Promise<boolean> {
  const key = `brondal.settings.plugins.allowed.${id}` as const
  const known = readSetting(key)
  const isNew = permissions.some((permission) => DEEDS.has(permission) && !known.includes(permission))
  if (!isNew) return true
  const deeds = new Set(permissions.flatMap((permission) => DEEDS.get(permission) ?? []))
  const actions = new Intl.ListFormat(getIntlLocale()).format([...deeds].map((deed) => t(deed)))
  const question = t('plugins.mayQuestion', { name, actions })
  if (!(await askToConfirm({ question, act: t('extensions.activate') }))) return false
  writeSetting(key, permissions)
  return true
}

/** Only people can let a plugin out of its fence. */
export async function changeFence({ id, name, isUnfenced }: PluginListEntry): Promise<void> {
  const question = t('plugins.allowQuestion', { name })
  const asked = { question, act: t('plugins.allowAct'), suggestsCancel: true }
  if (!isUnfenced && !(await askToConfirm(asked))) return
  await brondalInvoke('plugins.setFence', { id, isUnfenced: !isUnfenced })
}

export async function uninstallPlugin({ id, name }: PluginListEntry): Promise<void> {
  const question = t('extensions.confirmUninstallPlugin', { name })
  if (await askToConfirm({ question, act: t('extensions.uninstall') }))
    await brondalInvoke('plugins.uninstall', id)
}
