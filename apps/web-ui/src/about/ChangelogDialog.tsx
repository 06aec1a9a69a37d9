import { useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { DialogProps } from '../store/subject.ts'
import './about.css'

/** What each version has brought. */
export function ChangelogDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const [text, setText] = useState<string | Error>()

  useEffect(() => {
    let latest: object | undefined
    async function read() {
      const reading = {}
      latest = reading
      const answer = await brondalInvoke('app.getChangelog').catch((error: Error) => error)
      if (latest === reading) setText(answer)
    }
    read()
    // The main process picks the file by its own language, which it changes first.
    const unsubscribe = brondalOn('app.languageChanged', read)
    return () => {
      latest = undefined
      unsubscribe()
    }
  }, [])

  return (
    <ModalDialog title="Changelog" icon="client-changelog" width={760} onClose={onClose}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it. */}
      <pre className="changelog selectable" tabIndex={0}>
        {text === undefined
          ? t('changelog.loading')
          : text instanceof Error
            ? t('changelog.loadFailed')
            : text}
      </pre>
    </ModalDialog>
  )
}
