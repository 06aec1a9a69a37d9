import type { FileTransferProgress } from '@brondal/shared/channel-files/records.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import { useShallow } from 'zustand/react/shallow'
import { useT } from '../i18n/I18nProvider.tsx'
import { formatSize } from './entry-texts.ts'
import { FileBrowserIcon } from './FileBrowserIcon.tsx'
import type { UseFileBrowser } from './file-browser.ts'
import './transfer-bar.css'

/** How far the newest transfer of the server is, or else what people do with many files. */
export function TransferBar({ useBrowser }: { useBrowser: UseFileBrowser }) {
  const t = useT()
  const { transfer, batch } = useBrowser(useShallow(({ transfer, batch }) => ({ transfer, batch })))
  const place = batch && batch.count > 1 && `${batch.index}/${batch.count}`
  if (!transfer)
    return (
      place && (
        <div className="transfer-bar">
          <span>{place}</span>
          <progress max={batch.count} value={batch.index} aria-label={place} />
        </div>
      )
    )
  const { direction, name, percent, status } = transfer
  const label = `${t(direction === 'upload' ? 'common.upload' : 'common.download')}: ${name}`
  return (
    <div className="transfer-bar" data-status={status}>
      <FileBrowserIcon name={direction} />
      <span className="file" title={label}>
        {label}
      </span>
      {place && <span>{place}</span>}
      <span className="state">{stateOf(transfer, t)}</span>
      <progress max={100} value={percent} aria-label={label} />
    </div>
  )
}

function stateOf(transfer: FileTransferProgress, t: Translator['t']): string {
  const { status, error, percent, bytesTransferred, totalBytes } = transfer
  if (status === 'error') return error || t('common.error')
  if (status === 'finished') return t('common.done')
  return `${percent}% · ${formatSize(bytesTransferred)} / ${formatSize(totalBytes)}`
}
