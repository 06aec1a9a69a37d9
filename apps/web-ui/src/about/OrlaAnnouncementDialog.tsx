/*
 * Shows an announcement with a picture and two points, and a button that opens the maker's
 * website. Closing it writes a setting, which marks it as seen, before the caller hears of it.
 * Nothing here reads that setting, so the caller has to decide whether to show the dialog.
 */
import { PRODUCT } from '@brondal/shared/product.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { writeSetting } from '../settings/settings.ts'
import type { DialogProps } from '../store/subject.ts'
import './about.css'
import { MAKER } from './maker.ts'
import picture from './orla.svg'

/**
 * Outlines for the 16 by 16 view box in Point; what lies outside it would be cut off.
 */
const LEAF = 'M3 13C3 6 7 3 14 2c0 8-3 11-8 11-1 0-2 0-3-1m0 2c1-4 3-6 7-8'
const BOLT = 'M9 1 3 9h4l-1 6 7-9H8z'

/** Presents the maker's next client, until people have closed it once. */
export function OrlaAnnouncementDialog({ onClose }: DialogProps<true>) {
  const t = useT()

  function dismiss() {
    // Stored first, so that the mark is there when `onClose` makes the caller act.
    writeSetting('brondal.announcement.orla.seen', '1')
    onClose()
  }

  // If the website fails to open, the error is dropped and people get no message.
  return (
    <ModalDialog
      title={`${t('announcement.orla.titleLead')} ${PRODUCT.brand} Orla`}
      width={520}
      buttons={
        <button type="submit" className="primary">
          {t('announcement.orla.more')}
        </button>
      }
      onConfirm={() => brondalInvoke('app.openExternal', MAKER.website).catch(() => {})}
      onClose={dismiss}
    >
      <div className="announcement">
        <img src={picture} alt={t('announcement.orla.imageAlt')} />
        <span className="badge">{t('announcement.orla.eyebrow')}</span>
        <p>{t('announcement.orla.text')}</p>
        <Point icon={LEAF} title={t('announcement.orla.pointResourcesTitle')}>
          {t('announcement.orla.pointResources')}
        </Point>
        <Point icon={BOLT} title={t('announcement.orla.pointSpeedTitle')}>
          {t('announcement.orla.pointSpeed')}
        </Point>
      </div>
    </ModalDialog>
  )
}

function Point({ icon, title, children }: { icon: string; title: string; children: string }) {
  return (
    <div className="announcement-point">
      <svg viewBox="0 0 16 16" width={20} height={20} aria-hidden="true">
        <path d={icon} />
      </svg>
      <p>
        <strong>{title}</strong>
        <br />
        {children}
      </p>
    </div>
  )
}
