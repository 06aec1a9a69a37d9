import type { ChannelInfo } from '@brondal/shared/info-panel/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { Description } from './Description.tsx'
import { Chips, ContextItem, CopyButton, Details, DetailsHead, Property } from './DetailParts.tsx'

export function ChannelDetailView({ channel }: { channel: ChannelInfo }) {
  const t = useT()
  const preview = useClientStore(({ channelDescriptionPreview: shown, activeConnectionId }) =>
    shown?.channelId === channel.id && (!shown.connectionId || shown.connectionId === activeConnectionId)
      ? shown.description
      : null,
  )
  const { id, name, codec, properties, currentClients, maxClients, moderated } = channel
  const channelId = channelCidFromTreeId(id)
  const description = (preview ?? channel.description).trim()
  return (
    <Details
      context={
        <>
          <ContextItem caption={t('infoPanel.channel')}>{name}</ContextItem>
          <ContextItem caption={t('infoPanel.moderated')} tone={moderated ? 'warn' : 'success'}>
            {t(moderated ? 'common.yes' : 'common.no')}
          </ContextItem>
        </>
      }
    >
      <DetailsHead picture={<SpriteIcon id="client-channel_green" size={28} />} name={name} role={codec} />
      <dl className="details-list">
        {channelId && (
          <Property icon="identity_manager" caption={t('infoPanel.channelId')}>
            <CopyButton
              text={channelId}
              title={t('infoPanel.copyChannelId')}
              prompt={t('infoPanel.copyChannelIdPrompt')}
            />
          </Property>
        )}
        <Property icon="client_info_version" caption={t('infoPanel.audioCodec')}>
          {codec}
        </Property>
        <Property icon="client_info_online_time" caption={t('infoPanel.clients')}>
          {currentClients} / {maxClients === 'unlimited' ? t('infoPanel.unlimited') : maxClients}
        </Property>
        <Property icon="listview" caption={t('infoPanel.properties')}>
          <Chips words={properties} none={t('infoPanel.none')} />
        </Property>
        <Property icon="edit" caption={t('infoPanel.topic')} isWide>
          {channel.topic.trim() || <span className="muted">{t('infoPanel.noTopic')}</span>}
        </Property>
        <Property icon="client_info_description" caption={t('infoPanel.description')} isWide>
          {description ? (
            <Description text={description} />
          ) : (
            <span className="muted">{t('infoPanel.noDescription')}</span>
          )}
        </Property>
      </dl>
    </Details>
  )
}

/** The number that people know a channel by. */
function channelCidFromTreeId(treeId: string): string | undefined {
  const [, digits] = /^(?:ch|c)-(\d+)$/.exec(treeId) ?? []
  return digits && BigInt(digits) > 0n ? String(BigInt(digits)) : undefined
}
