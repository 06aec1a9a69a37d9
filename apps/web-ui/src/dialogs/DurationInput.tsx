import { useId, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { durationFromText, textOfDuration } from './duration.ts'

/**
 * A field for a length of time, as people write it. Once it is left, it shows what was understood. What can't be read
 * stays, and its form isn't sent.
 */
export function DurationInput({ seconds, onChange }: { seconds: number; onChange(seconds: number): void }) {
  const t = useT()
  const hintId = useId()
  const [typed, setTyped] = useState<string>()
  const isReadable = typed === undefined || durationFromText(typed) !== undefined
  return (
    <>
      <input
        ref={(input) => input?.setCustomValidity(isReadable ? '' : t('dialogs.invalidDuration'))}
        value={typed ?? textOfDuration(seconds)}
        aria-describedby={hintId}
        autoComplete="off"
        spellCheck={false}
        onChange={({ target }) => {
          setTyped(target.value)
          const read = durationFromText(target.value)
          if (read !== undefined) onChange(read)
        }}
        onBlur={() => isReadable && setTyped(undefined)}
      />
      {/* The label around both would read it out once more. */}
      <small id={hintId} className="muted" aria-hidden="true">
        {t('dialogs.durationHint')}
      </small>
    </>
  )
}
