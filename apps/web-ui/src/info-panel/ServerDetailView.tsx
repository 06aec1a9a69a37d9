import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { Card, Chips, ContextItem, CopyButton, Details, DetailsHead, Property } from './DetailParts.tsx'

export function ServerDetailView({ server }: { server: ServerInfo }) {
  const t = useT()
  const { selectNode } = useClientStore.getState()
  const address = server.serverNickname || server.address
  const uniqueId = server.uniqueId?.trim()
  const licenseClass = `license-${server.licenseId ?? 0}`
  const { name, license, onlineSince, version, platform, channelCount: count } = server
  const { currentClients: current, maxClients: max } = server
  return (
    <Details
      context={
        <>
          <ContextItem caption={t('infoPanel.server')}>{name}</ContextItem>
          <ContextItem caption={t('infoPanel.onlineSince')} tone="success">
            {onlineSince}
          </ContextItem>
        </>
      }
    >
      <DetailsHead
        picture={<SpriteIcon id="client-server_green" size={28} />}
        name={name}
        role={license}
        roleClass={licenseClass}
      >
        <button type="button" onClick={() => selectNode(SERVER_CHAT_ID, 'server')}>
          {t('infoPanel.refresh')}
        </button>
      </DetailsHead>
      <dl className="details-list">
        <Property icon="connect" caption={t('infoPanel.address')} title={address}>
          {address}
        </Property>
        {uniqueId && (
          <Property icon="identity_manager" caption={t('infoPanel.uniqueId')}>
            <CopyButton
              text={uniqueId}
              title={t('infoPanel.copyUniqueId')}
              prompt={t('infoPanel.copyUniqueIdPrompt')}
            />
          </Property>
        )}
        <Property icon="client_info_version" caption={t('infoPanel.version')} title={version}>
          {version}
        </Property>
        <Property icon="client_info_online_time" caption={t('infoPanel.onlineSince')}>
          {onlineSince}
        </Property>
        <Property icon="client_info_forum_account" caption={t('infoPanel.clients')}>
          {current} / {max}
        </Property>
        <Property icon="channel_green" caption={t('infoPanel.channel')}>
          {count}
        </Property>
        {platform && (
          <Property icon="client_info_description" caption={t('infoPanel.platform')}>
            {platform}
          </Property>
        )}
      </dl>
      <div className="details-cards">
        <Card caption={t('infoPanel.license')}>
          <Chips words={[license]} className={licenseClass} />
        </Card>
        <Card caption={t('infoPanel.utilization')}>
          <Chips
            words={[t('infoPanel.clientsCount', { current, max }), t('infoPanel.channelsCount', { count })]}
          />
        </Card>
      </div>
    </Details>
  )
}
