import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'

// What comes of all this, every window hears from the main process.

export async function installPluginFrom(kind: 'zip' | 'folder'): Promise<void> {
  const title = t(kind === 'zip' ? 'extensions.installZip' : 'extensions.installFolder')
  const path = await brondalInvoke(
    'app.showOpenDialog',
    kind === 'zip' ? { title, filters: [{ name: title, extensions: ['zip'] }] } : { title, directory: true },
  )
  if (typeof path === 'string') await brondalInvoke('plugins.install', path)
}

export const switchPlugin = ({ id, enabled }: PluginListEntry) =>
  brondalInvoke(enabled ? 'plugins.disable' : 'plugins.enable', id)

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
