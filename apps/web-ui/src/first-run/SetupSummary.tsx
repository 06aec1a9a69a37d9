import { formatBinding } from '@brondal/shared/hotkeys/binding.ts'
import { talkKeyHint, useKeyReach } from '../hotkeys/key-reach.ts'
import { resolvePttBinding } from '../hotkeys/stored.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { type AudioChoice, DEVICES } from './audio-choice.ts'

/** What people have chosen, and the key that they hold to talk. */
export function SetupSummary({ nickname, audio }: { nickname: string; audio: AudioChoice }) {
  const t = useT()
  const account = useClientStore((state) => state.forumIdentity)
  const talkKey = resolvePttBinding(useSetting('brondal.hotkeys'))
  const key = formatBinding(talkKey, t)
  const keyReach = useKeyReach()
  const lines = [
    [t('setupWizard.nickname'), nickname],
    [t('setupWizard.forumTitle'), account?.username ?? t('setupWizard.forumSkipped')],
    ...DEVICES.map(({ direction, label }) => [t(label), audio.nameOf(direction)]),
    [t('settings.hotkeys.ptt'), key],
  ]
  return (
    <>
      <dl>
        {lines.map(([label, value]) => (
          <div key={label}>
            <dt>{label}: </dt>
            <dd title={value}>{value}</dd>
          </div>
        ))}
      </dl>
      <p className="muted">
        {t(talkKeyHint(keyReach, talkKey), { key })}{' '}
        {t('setupWizard.changeKey', { page: t('settings.page.microphone.title') })}
      </p>
    </>
  )
}
