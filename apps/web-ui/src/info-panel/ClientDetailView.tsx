import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { normalizeContactUniqueId } from '../contacts/contact.ts'
import { formatContactTreeLabel } from '../contacts/display-name.ts'
import { useContactsByUniqueId } from '../contacts/use-contacts.ts'
import { getCountryFlagUrl } from '../flags/country-flags.ts'
import { formatCountry } from '../flags/country-name.ts'
import { ForumBadgeImage } from '../forum-badges/ForumBadgeImage.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { pingBars } from '../status-bar/status-text.ts'
import { useClientStore } from '../store/client-store.ts'
import { ClientAvatar, OwnAvatarButtons } from './ClientAvatar.tsx'
import { formatClientVersionLabel, formatOwnForumAccount } from './client-texts.ts'
import { Card, Chips, ContextItem, Details, DetailsHead, Property } from './DetailParts.tsx'
import { OnlineTime } from './OnlineTime.tsx'
import { usePing } from './ping.ts'

export function ClientDetailView({ user }: { user: UserInfo }) {
  const t = useT()
  const contact = useContactsByUniqueId().get(normalizeContactUniqueId(user.uniqueId))
  const { nickname, isOwnClient, isRecording = false, talkRequestMessage, version } = user
  const called = contact ? formatContactTreeLabel(nickname, nickname, '', contact) : nickname
  const flagUrl = getCountryFlagUrl(user.country)
  const country = formatCountry(user.country)
  return (
    <Details
      context={
        <>
          <ContextItem caption={t(isOwnClient ? 'infoPanel.youSpeakingIn' : 'infoPanel.speakingIn')}>
            {user.channelName}
          </ContextItem>
          <Ping user={user} />
        </>
      }
    >
      <DetailsHead
        picture={<ClientAvatar user={user} isHidden={!isOwnClient && contact?.ignore.avatar === true} />}
        name={isRecording ? `${t('channelTree.recordingTag')} ${called}` : called}
        isRecording={isRecording}
        role={user.serverGroups[0] ?? t('infoPanel.userGroup')}
        badges={
          <>
            {user.badges.map((badge) => (
              <ForumBadgeImage key={badge.id} badge={badge} size={18} />
            ))}
            {flagUrl && <img src={flagUrl} alt="" title={country} width={18} height={18} draggable={false} />}
          </>
        }
      >
        {isOwnClient && <OwnAvatarButtons hasAvatar={Boolean(user.avatarHash)} />}
      </DetailsHead>
      <dl className="details-list">
        <Property icon="client_info_online_time" caption={t('infoPanel.onlineSince')}>
          <OnlineTime user={user} />
        </Property>
        <Property
          icon={
            flagUrl ? (
              <img src={flagUrl} alt="" title={country} width={16} height={16} draggable={false} />
            ) : (
              'client_info_country'
            )
          }
          caption={t('infoPanel.country')}
        >
          {country}
        </Property>
        <Property icon="client_info_forum_account" caption={t('infoPanel.forumAccount')}>
          <ForumAccount user={user} />
        </Property>
        <Property
          icon="client_info_version"
          caption={t('infoPanel.version')}
          title={version.trim() || t('common.unknown')}
        >
          {formatClientVersionLabel(version, user.platform, t)}
        </Property>
        <Property icon="client_info_description" caption={t('infoPanel.description')} isWide>
          {user.description || <span className="muted">{t('infoPanel.noDescription')}</span>}
        </Property>
        {user.talkRequest && talkRequestMessage && (
          <Property icon="talk_power_request" caption={t('infoPanel.talkRequest')} isWide>
            {talkRequestMessage}
          </Property>
        )}
      </dl>
      <div className="details-cards">
        <Card caption={t('infoPanel.channelGroup')}>
          <Chips words={user.channelGroup ? [user.channelGroup] : []} none={t('infoPanel.none')} />
        </Card>
        <Card caption={t('infoPanel.serverGroups')}>
          <Chips words={user.serverGroups} none={t('infoPanel.none')} />
        </Card>
      </div>
    </Details>
  )
}

/** As the bars of the status bar. */
const PING_TONES = ['error', 'warn', 'success', 'success'] as const

function Ping({ user }: { user: UserInfo }) {
  const t = useT()
  const ping = usePing(user)
  return (
    <ContextItem
      caption={t(user.isOwnClient ? 'infoPanel.yourPing' : 'infoPanel.ping')}
      tone={ping === null ? 'muted' : PING_TONES[pingBars(ping) - 1]}
    >
      {ping === null ? '…' : `${ping} ms`}
    </ContextItem>
  )
}

function ForumAccount({ user: { forumAccount, isOwnClient } }: { user: UserInfo }) {
  const t = useT()
  const own = useClientStore(({ forumIdentity }) => (isOwnClient ? forumIdentity : null))
  return forumAccount || formatOwnForumAccount(own, t) || t('infoPanel.notLinked')
}
