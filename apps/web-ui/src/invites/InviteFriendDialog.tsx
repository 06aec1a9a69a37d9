import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { randomPassword } from '../temporary-passwords/password.ts'
import { copyText } from '../text-input/copy-text.ts'
import { showCopyFallback } from '../text-input/tab-prompt.ts'
import {
  buildInviteLink,
  type InviteLinkKind,
  leadsToThisComputer,
  resolveInviteChannelId,
} from './invite-link.ts'
import './invites.css'

const ONE_WEEK_S = 604_800

const KINDS = [
  ['bdl2server', 'invite.linkKindBdl2'],
  ['http', 'invite.linkKindHttp'],
  ['html', 'invite.linkKindHtml'],
] as const

/** A channel of the tab that the invitation began in. Without one, people invite to what they have selected. */
export type InviteTarget = { connectionId?: string | null; channelId?: string }

/** Makes a link that brings a friend along. */
export function InviteFriendDialog({ target, onClose }: DialogProps<InviteTarget>) {
  const t = useT()
  const { ask, connectionId } = useShownTab()
  const isConnected = useClientStore(({ connectionState }) => connectionState === 'connected')
  const address = useClientStore(({ serverInfo }) => serverInfo?.address.trim() ?? '')
  // On the server of another tab the same id is another channel.
  const preset = target.connectionId === connectionId ? target.channelId : undefined
  const channelId = useClientStore(({ tree, selectedNodeId }) =>
    resolveInviteChannelId(tree, selectedNodeId, preset),
  )

  const [community, setCommunity] = useState('')
  useEffect(() => {
    brondalInvoke('app.getCommunityUrl').then(setCommunity, () => {})
  }, [])
  const [kind, setKind] = useState<InviteLinkKind>('bdl2server')
  const [hasServer, setHasServer] = useState(true)
  const [hasChannel, setHasChannel] = useState(preset !== undefined)
  const [token, setToken] = useState<string | null>(null)
  const [password, setPassword] = useState('')
  const [hasPassword, setHasPassword] = useState(false)
  const [isCreating, setCreating] = useState(false)

  const link =
    isConnected && hasServer
      ? buildInviteLink(kind, {
          community,
          address,
          channelId: hasChannel ? channelId : null,
          token: token ?? '',
          password: hasPassword ? password : '',
        })
      : ''

  const places = kind === 'bdl2server' ? [address] : [address, URL.parse(community)?.host ?? '']
  const onlyHere = places.find(leadsToThisComputer)

  const say = useClientStore(({ pushLocalEvent }) => pushLocalEvent)

  async function createPassword() {
    if (!channelId || isCreating) return
    setCreating(true)
    const created = randomPassword()
    try {
      await ask('connection.createTemporaryServerPassword', {
        password: created,
        description: t('invite.temporaryPasswordDescription'),
        durationSeconds: ONE_WEEK_S,
        channelId: Number(channelId.replace('ch-', '')),
        channelPassword: '',
      })
      setPassword(created)
      setHasPassword(true)
      say(t('invite.temporaryPasswordCreated'))
    } catch (error) {
      say(errorText(error), 'warn')
    }
    setCreating(false)
  }

  async function copyInviteLink() {
    if (!link) say(t('invite.noLink'), 'warn')
    else if ((await copyText(link)) || (await showCopyFallback(t('invite.linkCopyPrompt'), link)))
      say(t('invite.linkCopied'))
    return false
  }

  return (
    <ModalDialog
      title={t('invite.title')}
      icon="client-invite_buddy"
      width={520}
      buttons={
        <>
          <button type="button" disabled={!isConnected || token !== null} onClick={() => setToken('')}>
            {t('invite.addToken')}
          </button>
          <button type="submit" className="primary" disabled={!link}>
            {t('common.copy')}
          </button>
        </>
      }
      onConfirm={copyInviteLink}
      onClose={onClose}
    >
      <label className="field">
        {t('invite.linkKindLabel')}
        <select
          value={kind}
          disabled={!isConnected}
          onChange={({ target }) => setKind(target.value as InviteLinkKind)}
        >
          {KINDS.filter(([id]) => id === 'bdl2server' || community).map(([id, label]) => (
            <option key={id} value={id}>
              {t(label)}
            </option>
          ))}
        </select>
      </label>
      <fieldset disabled={!isConnected} className="invite-parts">
        <legend>{t('invite.insertCurrent')}</legend>
        <Check
          label={t('infoPanel.channel')}
          checked={hasChannel && channelId !== null}
          disabled={channelId === null}
          onChange={setHasChannel}
        />
        <Check label={t('infoPanel.server')} checked={hasServer} onChange={setHasServer} />
      </fieldset>
      {token !== null && (
        <label className="field">
          {t('invite.privilegeKey')}
          <input
            // biome-ignore lint/a11y/noAutofocus: people have just asked for the field.
            autoFocus
            value={token}
            placeholder={t('invite.privilegeKeyPlaceholder')}
            autoComplete="off"
            spellCheck={false}
            onChange={({ target }) => setToken(target.value)}
          />
        </label>
      )}
      <div className="invite-password">
        <button
          type="button"
          disabled={!isConnected || channelId === null || isCreating}
          onClick={createPassword}
        >
          {t(isCreating ? 'common.loading' : 'invite.createTemporaryPassword')}
        </button>
        {isConnected && channelId === null && password === '' ? (
          <small className="muted">{t('invite.selectChannel')}</small>
        ) : (
          <code className="selectable">{password}</code>
        )}
        <Check
          label={t('invite.temporaryPassword')}
          checked={hasPassword}
          disabled={password === ''}
          onChange={setHasPassword}
        />
      </div>
      <textarea
        className="invite-link"
        aria-label={t('invite.outputAria')}
        readOnly
        rows={4}
        value={link || t(isConnected ? 'invite.noServer' : 'invite.connectFirst')}
      />
      {link && onlyHere && (
        <p className="warn" role="status">
          {t('invite.onlyHere', { address: onlyHere })}
        </p>
      )}
    </ModalDialog>
  )
}

function Check({
  label,
  checked,
  disabled,
  onChange,
}: {
  label: string
  checked: boolean
  disabled?: boolean
  onChange(checked: boolean): void
}) {
  return (
    <label className="check">
      <input
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={({ target }) => onChange(target.checked)}
      />
      {label}
    </label>
  )
}
