import { errorText } from '@brondal/shared/errors/error-text.ts'
import { reportFeatureActionError } from '../event-log/report-refusal.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import type { ServerTab } from '../store/server-tab.ts'
import { findOwnClient, treeClientNickname } from '../store/walk-tree.ts'
import { promptOnActiveTab } from '../text-input/tab-prompt.ts'

const MAX_NICKNAME_LENGTH = 30
const MAX_TALK_MESSAGE_LENGTH = 2000

const shownTab = (): ServerTab => useClientStore.getState().shownTab()

export function setChannelCommander(enabled: boolean): Promise<void> {
  return reportRefusal(
    shownTab().ask('connection.setOwnChannelCommander', { enabled }),
    'b_client_use_channel_commander',
  )
}

export async function requestTalkPower(): Promise<void> {
  const { ask } = shownTab()
  const message = await promptOnActiveTab({
    title: t('menu.self.requestTalkPower'),
    label: t('menu.self.talkPowerMessage'),
    icon: 'client-talk_power_request',
    allowEmpty: true,
    maxLength: MAX_TALK_MESSAGE_LENGTH,
  })
  if (message === null) return
  await reportRefusal(ask('connection.requestTalkPower', { message }), 'b_client_request_talker')
}

export function withdrawTalkRequest(): Promise<void> {
  return reportRefusal(
    shownTab().ask('connection.requestTalkPower', { enabled: false }),
    'b_client_request_talker',
  )
}

export async function changeNickname(): Promise<void> {
  const tab = shownTab()
  const own = findOwnClient(useClientStore.getState().tree)
  const nickname = await promptOnActiveTab({
    title: t('menu.self.changeNickname'),
    label: t('menu.self.changeNicknamePrompt'),
    icon: 'client-change_nickname',
    initialValue: own ? treeClientNickname(own) : '',
    maxLength: MAX_NICKNAME_LENGTH,
  })
  if (nickname?.trim()) await setNickname(tab, nickname.trim())
}

/** The tree shows the new name once the server has confirmed it. Somebody else may have it already. */
export async function setNickname(tab: ServerTab, nickname: string): Promise<void> {
  try {
    await tab.ask('connection.setOwnNickname', { nickname })
  } catch (error) {
    useClientStore.getState().pushLocalEvent(errorText(error), 'error', tab)
  }
}

async function reportRefusal(request: Promise<unknown>, permission: string): Promise<void> {
  await request.catch((error) => reportFeatureActionError(useClientStore.getState, error, permission))
}
