/*
 * Draws the row of actions above a bot's player. Managing the bot and adding a song only open
 * dialogs through the store, while picking files and deleting ask the app through the tab taken at
 * render. Requests of the second kind pass through `told`, so that a failure ends up as an error
 * in that tab's log.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import { findChannelOf, findInTree } from '../store/walk-tree.ts'
import { confirmOnActiveTab } from '../text-input/tab-prompt.ts'

export function BotActions({ bot: { id, name } }: { bot: BotInfo }) {
  const t = useT()
  const tab = useShownTab()
  const { openDialog, pushLocalEvent } = useClientStore.getState()
  // Takes the rejection here, so that `pickFiles` and `remove` can await a request without a catch
  // of their own.
  const told = (request: Promise<unknown>) =>
    request.catch((error) => pushLocalEvent(errorText(error), 'error', tab))

  async function pickFiles() {
    // The tree is read at the click, not subscribed to: the row need not draw again whenever
    // somebody moves. With no channel at all, the click does nothing.
    const channel = channelToPickFrom(useClientStore.getState().tree, id)
    if (!channel) return
    const { id: channelId, name: channelName } = channel
    await told(tab.ask('app.openChannelFilesWindow', { channelId, channelName, pickAudioForBotId: id }))
  }

  // The id comes from the render that was clicked, so another bot chosen while the question stands
  // open does not become the one deleted.
  async function remove() {
    const isMeant = await confirmOnActiveTab({
      question: t('duradAro.deleteConfirm'),
      act: t('common.delete'),
    })
    if (isMeant) await told(tab.ask('musicBots.delete', { botId: id }))
  }

  return (
    <header className="music-bot-actions">
      <Action
        icon="edit"
        name={t('duradAro.manageBot')}
        onClick={() => openDialog('manageBotTarget', { id, name })}
      />
      <Action
        icon="add"
        name={t('duradAro.addSong')}
        onClick={() => openDialog('addSongTarget', { id, name })}
      />
      <Action
        icon="music"
        name={t('duradAro.addFile')}
        title={t('duradAro.addFromFilesTitle')}
        onClick={pickFiles}
      />
      <Action icon="delete" name={t('common.delete')} onClick={remove} />
    </header>
  )
}

/** Where there is little room, only its icon is seen. */
function Action(props: { icon: string; name: string; title?: string; onClick(): void }) {
  // The tooltip may say more than the label; without a `title` of its own it repeats the name,
  // which matters where only the icon is seen.
  const { icon, name, title = name, onClick } = props
  return (
    <button type="button" className="quiet" title={title} aria-label={name} onClick={onClick}>
      <SpriteIcon id={`client-${icon}`} />
      <span>{name}</span>
    </button>
  )
}

/** The bot's own channel, else any. */
const channelToPickFrom = (tree: TreeNode[], botId: string) =>
  findChannelOf(tree, botId) ?? findInTree(tree, ({ type }) => type === 'channel')
