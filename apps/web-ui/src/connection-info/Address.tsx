import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { copyText } from '../text-input/copy-text.ts'

/** An address that people can copy. */
export function Address({ address }: { address: string }) {
  const t = useT()

  async function copy() {
    const { pushLocalEvent } = useClientStore.getState()
    if (await copyText(address)) pushLocalEvent(t('connInfo.addressCopied'))
    else pushLocalEvent(t('connInfo.addressCopyFailed'), 'error')
  }

  return (
    <>
      <span>{address}</span>
      {address && (
        <button
          type="button"
          className="quiet"
          title={t('common.copy')}
          aria-label={t('common.copy')}
          onClick={copy}
        >
          <SpriteIcon id="client-copy" />
        </button>
      )}
    </>
  )
}
