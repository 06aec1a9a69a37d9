import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { useEffect, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { Picture } from '../pictures/Picture.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import { chooseFileOnActiveTab } from '../text-input/tab-prompt.ts'
import { initialsOf } from './client-texts.ts'

const NONE = { of: '', url: '', why: '' }

/** Somebody's picture, or the initials of those who have none that can be shown. */
export function ClientAvatar({ user, isHidden }: { user: UserInfo; isHidden: boolean }) {
  const { ask } = useShownTab()
  const { uniqueId, avatarHash = '' } = user
  const [loaded, setLoaded] = useState(NONE)

  useEffect(() => {
    if (isHidden || !uniqueId || !avatarHash) return
    let isCurrent = true
    ask('connection.resolveAvatar', { uniqueId, avatarHash }).then(
      ({ url = '', errorMessage: why = '' }) => isCurrent && setLoaded({ of: uniqueId, url, why }),
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [ask, isHidden, uniqueId, avatarHash])

  // A changed picture stands until the new one is there.
  const { url, why } = !isHidden && avatarHash && loaded.of === uniqueId ? loaded : NONE
  if (!url)
    return (
      <span aria-hidden="true" title={why}>
        {initialsOf(user.nickname)}
      </span>
    )
  return <Picture address={url} longest={112} draggable={false} onError={() => setLoaded(NONE)} />
}

/** What comes of it, the server tells everybody: the picture follows by itself. */
export function OwnAvatarButtons({ hasAvatar }: { hasAvatar: boolean }) {
  const t = useT()
  const tab = useShownTab()
  const [isBusy, setBusy] = useState(false)

  async function change(action: () => Promise<unknown>) {
    if (isBusy) return
    setBusy(true)
    try {
      await action()
    } catch (error) {
      useClientStore.getState().pushLocalEvent(errorText(error), 'error', tab)
    } finally {
      setBusy(false)
    }
  }

  async function upload() {
    const filePath = await chooseFileOnActiveTab({
      title: t('infoPanel.uploadAvatarDialogTitle'),
      filters: [{ name: t('infoPanel.imagesFilter'), extensions: ['png', 'jpg', 'jpeg', 'gif', 'webp'] }],
    })
    if (filePath) await tab.ask('connection.uploadAvatar', { filePath })
  }

  // Whoever came by keyboard stays on the button.
  return (
    <div className="details-buttons">
      <button type="button" aria-disabled={isBusy} onClick={() => change(upload)}>
        {t('infoPanel.uploadAvatar')}
      </button>
      <button
        type="button"
        aria-disabled={isBusy || !hasAvatar}
        onClick={() => hasAvatar && change(() => tab.ask('connection.deleteAvatar'))}
      >
        {t('common.remove')}
      </button>
    </div>
  )
}
