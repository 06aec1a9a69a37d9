import { errorText } from '@brondal/shared/errors/error-text.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { findOwnClient, treeClientNickname } from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { promptOnActiveTab } from '../store/prompts.ts'
import { reportFeatureActionError } from '../store/report-feature-error.ts'

const MAX_NICKNAME_LENGTH = 30
const MAX_TALK_MESSAGE_LENGTH = 2000

export function setChannelCommander(enabled: boolean): Promise<void> {
  return reportRefusal(
    brondalInvoke('connection.setOwnChannelCommander', { enabled }),
    'b_client_use_channel_commander',
  )
}

export async function requestTalkPower(): Promise<void> {
  const message = await promptOnActiveTab({
    title: t('menu.self.requestTalkPower'),
    label: t('menu.self.talkPowerMessage'),
    icon: 'client-talk_power_request',
    allowEmpty: true,
    maxLength: MAX_TALK_MESSAGE_LENGTH,
  })
  if (message === null) return
  await reportRefusal(brondalInvoke('connection.requestTalkPower', { message }), 'b_client_request_talker')
}

export function withdrawTalkRequest(): Promise<void> {
  return reportRefusal(
    brondalInvoke('connection.requestTalkPower', { enabled: false }),
    'b_client_request_talker',
  )
}

export async function changeNickname(): Promise<void> {
  const { tree, activeConnectionId } = useClientStore.getState()
  const own = findOwnClient(tree)
  const nickname = await promptOnActiveTab({
    title: t('menu.self.changeNickname'),
    label: t('menu.self.changeNicknamePrompt'),
    icon: 'client-change_nickname',
    initialValue: own ? treeClientNickname(own) : '',
    maxLength: MAX_NICKNAME_LENGTH,
  })
  if (!nickname?.trim()) return
  try {
    await brondalInvoke('connection.setOwnNickname', {
      nickname: nickname.trim(),
      connectionId: activeConnectionId ?? undefined,
    })
  } catch (error) {
    // Somebody else may have it already.
    useClientStore.getState().pushLocalEvent(errorText(error), 'error')
  }
}

async function reportRefusal(request: Promise<unknown>, permission: string): Promise<void> {
  await request.catch((error) => reportFeatureActionError(error, permission))
}
