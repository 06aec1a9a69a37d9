/*
 * Asks for a screen or window, a quality and whether sound goes along, then hands all of it to
 * `share`. The same dialog starts a broadcast and changes a running one. Sources come from a hook
 * that keeps refreshing them, and until the first list arrives only a loading text is shown. An
 * empty `chosenId` means nothing is chosen and blocks confirming.
 */
import { useState } from 'react'
import { ModalDialog } from '../../dialogs/ModalDialog.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { readSetting, useSetting, writeSetting } from '../../settings/settings.ts'
import { useShownTab } from '../../store/client-store.ts'
import { findBroadcast } from '../own/broadcasts.ts'
import { share } from '../own/share.ts'
import { QualityChoice } from './QualityChoice.tsx'
import { SourceChoice } from './SourceChoice.tsx'
import { useDesktopSources } from './use-desktop-sources.ts'

export function ScreenPicker({ onClose }: { onClose(): void }) {
  const t = useT()
  const connectionId = useShownTab().connectionId!
  // Decided once, when the dialog opens. Title, button and the first state of the sound box stay
  // consistent even if the broadcast ends meanwhile. A broadcast on another connection does not
  // count as switching.
  const [isSwitching] = useState(() => findBroadcast('screen')?.connectionId === connectionId)
  const { sources, chosenId, choose } = useDesktopSources()
  // QualityChoice writes this same key, so the setting is the link between its radio buttons and
  // what `onConfirm` passes on.
  const preset = useSetting('brondal.settings.screenShare.preset')
  // What people have switched off while they share stays off.
  const [withSound, chooseSound] = useState(() =>
    isSwitching
      ? Boolean(findBroadcast('screen')?.sound)
      : readSetting('brondal.settings.screenShare.includeAudio'),
  )

  return (
    <ModalDialog
      title={t(isSwitching ? 'screenShare.screenSwitch' : 'screenShare.chooseScreen')}
      icon="client-share_screen"
      width={720}
      act={t(isSwitching ? 'screenShare.switchBroadcast' : 'screenShare.broadcast')}
      canConfirm={chosenId !== ''}
      onConfirm={() => void share(connectionId, { mode: 'screen', sourceId: chosenId, preset, withSound })}
      onClose={onClose}
    >
      {sources ? (
        <>
          <SourceChoice sources={sources} chosenId={chosenId} onChoose={choose} />
          <QualityChoice connectionId={connectionId} />
          <label className="check sound-choice">
            <input
              type="checkbox"
              checked={withSound}
              onChange={({ target }) => {
                // `withSound` reads the setting only when the dialog opens, so both are written:
                // the state for this broadcast, the setting for the next new one.
                chooseSound(target.checked)
                writeSetting('brondal.settings.screenShare.includeAudio', target.checked)
              }}
            />
            <span>
              {t('screenShare.shareSystemAudio')}
              <small className="muted">{t('screenShare.shareSystemAudioHint')}</small>
            </span>
          </label>
        </>
      ) : (
        <p className="muted">{t('screenShare.loadingSources')}</p>
      )}
    </ModalDialog>
  )
}
