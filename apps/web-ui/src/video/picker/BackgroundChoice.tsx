/*
 * Draws the radio buttons for the camera background and, in image mode, the controls to pick or
 * remove an image. The current background comes in as a prop and changes go out through
 * saveBackgroundPrefs, so no copy of it is held here. The busy flag belongs to the parent, which
 * gets it through onBusy and hands it down again; only the error text is local state.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { useId, useRef, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { type CameraBackground, saveBackgroundPrefs } from '../background/choice.ts'
import { CAMERA_BACKGROUND_MODES, type CameraBackgroundMode } from '../background/kinds.ts'
import { imageFileToStoredDataUrl } from '../background/stored-image.ts'

/**
 * The Record type demands a title for each mode, so a new mode does not compile until it has one.
 */
const TITLES: Record<CameraBackgroundMode, TextKey> = {
  off: 'screenShare.bgOff',
  blur: 'screenShare.bgBlur',
  image: 'screenShare.bgImage',
}
/**
 * This only filters what the file chooser offers; people can still pick something else, which then
 * goes through the same conversion.
 */
const IMAGE_FILES = 'image/jpeg,image/png,image/webp,image/gif,.jpg,.jpeg,.png,.webp,.gif'

/** While an image is made ready, nobody knows yet what others would see. */
type Busy = { isBusy: boolean; onBusy(isBusy: boolean): void }

/** What others see behind people: their room, a blur of it, or an image of their own. */
export function BackgroundChoice({ background, isBusy, onBusy }: { background: CameraBackground } & Busy) {
  const t = useT()
  // Radio buttons with the same name exclude each other, so a generated name keeps two instances
  // on one page apart.
  const group = useId()
  const { mode, image } = background
  return (
    <fieldset className="background-choice" aria-label={t('screenShare.virtualBackgroundAria')}>
      <legend>{t('screenShare.background')}</legend>
      <div role="radiogroup" aria-label={t('screenShare.backgroundModeAria')}>
        {CAMERA_BACKGROUND_MODES.map((choice) => (
          <label key={choice} className="check">
            <input
              type="radio"
              name={group}
              checked={choice === mode}
              onChange={() => saveBackgroundPrefs({ mode: choice, image })}
            />
            {t(TITLES[choice])}
          </label>
        ))}
      </div>
      {mode === 'blur' && <p className="muted">{t('screenShare.backgroundBlurHint')}</p>}
      {mode === 'image' && <ImageChoice image={image} isBusy={isBusy} onBusy={onBusy} />}
    </fieldset>
  )
}

function ImageChoice({ image, isBusy, onBusy }: { image: string } & Busy) {
  const t = useT()
  const chooser = useRef<HTMLInputElement>(null)
  const [error, setError] = useState('')

  // Converts the file, then stores the image and the mode together. A failed conversion throws
  // before anything is saved, so the earlier choice stays; a refused save returns a falsy value
  // instead. Both end as error text.
  async function pick(file: File) {
    onBusy(true)
    setError('')
    try {
      const picked = await imageFileToStoredDataUrl(file)
      if (!saveBackgroundPrefs({ mode: 'image', image: picked })) setError(t('video.imageTooLarge'))
    } catch (failure) {
      setError(errorText(failure))
    }
    // Failures get here too, because the catch does not throw them on. Otherwise the buttons would
    // stay disabled.
    onBusy(false)
  }

  return (
    <>
      <div className="image-choice">
        {image ? (
          <img className="chosen-image" src={image} alt="" />
        ) : (
          <span className="muted">{t('screenShare.noImage')}</span>
        )}
        <button type="button" disabled={isBusy} onClick={() => chooser.current!.click()}>
          {t(isBusy ? 'common.loading' : image ? 'screenShare.changeImage' : 'screenShare.chooseImage')}
        </button>
        {image && (
          <button
            type="button"
            disabled={isBusy}
            onClick={() => saveBackgroundPrefs({ mode: 'off', image: '' })}
          >
            {t('common.remove')}
          </button>
        )}
      </div>
      <input
        ref={chooser}
        type="file"
        accept={IMAGE_FILES}
        hidden
        onChange={({ target }) => {
          // Taken before the value is cleared, because clearing also empties the list of files. A
          // chooser closed without a choice gives no file.
          const [file] = target.files ?? []
          // The same file can be chosen again.
          target.value = ''
          if (file) void pick(file)
        }}
      />
      <p className="muted">{t('screenShare.backgroundImageHint')}</p>
      <ErrorMessage>{error}</ErrorMessage>
    </>
  )
}
