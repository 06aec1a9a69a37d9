import { t } from '../../i18n/language.ts'
import type { ActionCall } from './action.ts'

/** For a channel of the tree, whose description the server then keeps. */
export async function openChannelDescriptionEditorForChannel({
  node: { id: channelId, name },
  tab,
  get,
}: ActionCall): Promise<void> {
  const { channelInfo } = get()
  const known = channelInfo?.id === channelId ? channelInfo.description : ''
  const initialDescription = known.trim()
    ? known
    : (await tab.ask('connection.getChannelEditDetails', { channelId, refresh: true })).description
  if (initialDescription === null) throw new Error(t('channelEdit.descriptionHidden'))
  // People see there what they write, as soon as they ask for a preview.
  if (tab.isShown()) await get().selectNode(channelId, 'channel')
  await tab.ask('app.openChannelDescriptionWindow', {
    mode: 'server',
    channelId,
    name: name.trim() || channelId,
    initialDescription,
    showPreview: true,
  })
}
