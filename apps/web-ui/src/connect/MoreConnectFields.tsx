import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import { audioProfileName, loadAudioProfiles } from '../audio/profiles.ts'
import { isServed } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { forumProfileId } from '../identity/profile.ts'
import type { ConnectFields } from './form-request.ts'
import type { useConnectForm } from './use-connect-form.ts'

/** What a connect seldom needs. */
export function MoreConnectFields({
  form,
  field,
}: {
  form: ReturnType<typeof useConnectForm>
  field(name: keyof ConnectFields): object
}) {
  const t = useT()
  const { identities, forum } = form.profiles
  return (
    <>
      <label className="field">
        {t('connect.identity')}
        <select value={form.fields.profile} onChange={(event) => form.chooseProfile(event.target.value)}>
          {identities.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
          {forum && <option value={forumProfileId(forum)}>{forumName(forum, t)}</option>}
          {form.isAccountGone && <option value={form.fields.profile}>({t('common.unknown')})</option>}
        </select>
      </label>
      <label className="field">
        {t('connect.defaultChannel')}
        <input {...field('defaultChannel')} />
      </label>
      <label className="field">
        {t('connect.channelPassword')}
        <input type="password" {...field('channelPassword')} />
      </label>
      <label className="field">
        {t('connect.privilegeKey')}
        <input placeholder={t('connect.privilegeKeyPlaceholder')} {...field('privilegeKey')} />
      </label>
      {isServed('voice.setInputDevice') && (
        <label className="field">
          {t('connect.audioProfile')}
          <select value={form.audioProfile} onChange={(event) => form.chooseAudioProfile(event.target.value)}>
            {loadAudioProfiles().map((profile) => (
              <option key={profile.id} value={profile.id}>
                {audioProfileName(profile)}
              </option>
            ))}
          </select>
        </label>
      )}
    </>
  )
}

function forumName({ username, isStaff, isPremium }: ForumIdentity, t: ReturnType<typeof useT>): string {
  const staff = isStaff ? t('connect.forumStaffSuffix') : ''
  const premium = isPremium ? t('connect.forumPremiumSuffix') : ''
  return username + staff + premium + t('connect.forumIdentitySuffix')
}
