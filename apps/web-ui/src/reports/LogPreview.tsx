import type { ProblemReportLogPreview } from '@brondal/shared/reports/records.ts'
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
        <label className="field">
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
      {file && <LogText key={file.name} previewId={id} file={file} />}
    </>
  )
}

type LogTextProps = { previewId: string; file: ProblemReportLogPreview['files'][number] }

/** Of a long log, people see the end first. What comes before it arrives as they scroll up. */
function LogText({ previewId, file: { name, start, content } }: LogTextProps) {
  const area = useRef<HTMLTextAreaElement>(null)
  const missing = useRef({ bytes: start, isLoading: false })
  useLayoutEffect(() => {
    if (start > 0) area.current!.scrollTop = area.current!.scrollHeight
  }, [start])

  async function loadEarlier() {
    const rest = missing.current
    const { scrollTop, clientHeight } = area.current!
    if (rest.bytes === 0 || rest.isLoading || scrollTop > clientHeight) return
    rest.isLoading = true
    const asked = { previewId, name, end: rest.bytes }
    const earlier = await brondalInvoke('app.previewEarlierLog', asked).catch(() => undefined)
    rest.isLoading = false
    if (!earlier || !area.current) return
    rest.bytes = earlier.start
    prepend(area.current, earlier.content)
  }

  return (
    <textarea
      ref={area}
      className="report-log"
      aria-label={name}
      readOnly
      wrap="off"
      spellCheck={false}
      defaultValue={content}
      onScroll={loadEarlier}
    />
  )
}

/** What people see and have selected stays where it is. */
function prepend(area: HTMLTextAreaElement, text: string): void {
  const { scrollHeight, scrollTop } = area
  area.setRangeText(text, 0, 0, 'preserve')
  area.scrollTop = scrollTop + area.scrollHeight - scrollHeight
}
