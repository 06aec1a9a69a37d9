import type { LogPiece, ProblemReportLogPreview } from '@brondal/shared/reports/records.ts'
import { useLayoutEffect, useRef, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'

/** The logs word for word as they are sent. */
export function LogPreview({ preview: { id, files } }: { preview: ProblemReportLogPreview }) {
  const t = useT()
  const [index, setIndex] = useState(0)
  const file = files[index]
  return (
    <>
      <small className="muted">{t(file ? 'problemReport.previewHint' : 'problemReport.previewEmpty')}</small>
      {files.length > 1 && (
        <label className="field" data-only-shows>
          {t('problemReport.previewPickFile')}
          <select value={index} onChange={({ target }) => setIndex(Number(target.value))}>
            {files.map(({ name }, index) => (
              <option key={name} value={index}>
                {name}
              </option>
            ))}
          </select>
        </label>
      )}
      {file && <LogText key={file.name} previewId={id} {...file} />}
    </>
  )
}

type LogTextProps = LogPiece & { previewId: string; name: string }

/**
 * Of a long log, people see the end first. What comes before it arrives as they scroll up.
 */
function LogText({ previewId, name, ...end }: LogTextProps) {
  const [pieces, setPieces] = useState<LogPiece[]>([end])
  const area = useRef<HTMLDivElement>(null)
  const isLoading = useRef(false)
  const start = pieces[0]!.start

  const shownHeight = useRef(0)
  useLayoutEffect(() => {
    const { current: shown } = area
    // What people see stays where it is. A log that is there as a whole begins at its first line.
    if (start > 0 || pieces.length > 1) shown!.scrollTop += shown!.scrollHeight - shownHeight.current
    shownHeight.current = shown!.scrollHeight
  }, [pieces, start])

  async function loadEarlier() {
    const { scrollTop, clientHeight } = area.current!
    if (start === 0 || isLoading.current || scrollTop > 2 * clientHeight) return
    isLoading.current = true
    const earlier = await brondalInvoke('app.previewEarlierLog', { previewId, name, end: start }).catch(
      () => {},
    )
    isLoading.current = false
    if (earlier) setPieces((later) => [earlier, ...later])
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: the field that it suggests takes seconds for a long log.
    <div
      ref={area}
      className="report-log selectable"
      data-only-shows
      role="textbox"
      aria-label={name}
      aria-multiline
      aria-readonly
      tabIndex={0}
      onScroll={loadEarlier}
    >
      {pieces.map(({ start, content }) => (
        <pre key={start} style={{ containIntrinsicHeight: `calc(${linesIn(content)} * 1lh)` }}>
          {content}
        </pre>
      ))}
    </div>
  )
}

const linesIn = (text: string) => text.split('\n').length - 1
