/*
 * Plays people's own microphone back to them while a switch in the dialog is on. One effect lasts
 * as long as the dialog and keeps their voice from everybody; the other follows the switch and
 * runs the playback. Both end through an abort signal when their time is over.
 */
import { useEffect, useState } from 'react'
import { talkToNobody } from '../audio/mic-test.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { DialogProps } from '../store/subject.ts'
import { playBackMicrophone } from './echo-test.ts'

/** Whoever closes the dialog to see after it reads it again, until the next try. */
let hadNoMicrophone = false

/** People hear themselves, without any server. */
export function EchoTestDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const [isOn, setOn] = useState(false)

  // Without any server, as the dialog says from the beginning.
  useEffect(() => {
    const closing = new AbortController()
    talkToNobody(closing.signal)
    return () => closing.abort()
  }, [])

  useEffect(() => {
    if (!isOn) return
    const closing = new AbortController()
    playBackMicrophone(closing.signal).catch((error) => {
      // Stopping or closing aborts the signal first, so an error that comes after it is no missing
      // microphone.
      if (closing.signal.aborted) return
      console.warn('[voice] echo test', error)
      // This is no state and redraws nothing by itself. The setOn after it does, and so brings up
      // the warning.
      hadNoMicrophone = true
      setOn(false)
    })
    return () => closing.abort()
  }, [isOn])

  function toggle() {
    hadNoMicrophone = false
    setOn(!isOn)
    return false
  }

  return (
    <ModalDialog
      title={t('menu.self.echoTest')}
      icon="client-activate_microphone"
      buttons={
        <button type="submit" className="primary">
          {t(isOn ? 'echoTest.stop' : 'echoTest.start')}
        </button>
      }
      onConfirm={toggle}
      onClose={onClose}
    >
      <p>{t('echoTest.description')}</p>
      {hadNoMicrophone && (
        <p className="warn" role="alert">
          {t('voice.microphoneNotOpened')}
        </p>
      )}
    </ModalDialog>
  )
}
