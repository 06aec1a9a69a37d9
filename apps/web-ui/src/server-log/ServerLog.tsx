/*
 * Shows the server log in pages, with a search over what has been loaded. `useToolList` holds the
 * pages as its rows, each with its lines and the position where it ended. Loading older lines
 * appends a page, and `filterLines` then picks from the lines of all pages. The marking of a line
 * comes from `levelOf`.
 */
import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { copyText } from '../text-input/copy-text.ts'
import type { ToolProps } from '../tool-frame/request.ts'
import { ToolFrame } from '../tool-frame/ToolFrame.tsx'
import { useToolList } from '../tool-frame/use-tool.ts'
import { filterLines, levelOf } from './lines.ts'
import './server-log.css'

const LINES = 100

/** What has happened on the server, the newest first. */
export function ServerLog({ onClose }: ToolProps<'serverLog'>) {
  const t = useT()
  const [search, setSearch] = useState('')
  const {
    ask,
    rows: pages,
    ...list
  } = useToolList(
    async ({ ask }) => [await ask('connection.viewServerLog', { lines: LINES })],
    'adminTools.emptyLog',
  )
  // The last page is the oldest, and its end is where the next request begins. Without a position,
  // or with 0, the button for older lines is disabled.
  const beginPosition = pages.at(-1)?.lastPosition
  // The search covers loaded lines only, and the copy button takes just the lines that pass it.
  const shown = filterLines(
    pages.flatMap(({ lines }) => lines),
    search,
  )

  // The result replaces all rows, so the earlier pages have to be passed along. They are reused,
  // not asked for again.
  const loadOlder = () =>
    list.reload(async () => [
      ...pages,
      await ask('connection.viewServerLog', { lines: LINES, beginPosition }),
    ])

  return (
    <ToolFrame
      mode="serverLog"
      width={900}
      error={list.error}
      buttons={
        <>
          <button type="button" disabled={list.isLoading || !beginPosition} onClick={loadOlder}>
            {t('adminTools.loadOlder')}
          </button>
          <button type="button" onClick={() => copyText(shown.join('\n'))}>
            {t('adminTools.copyLog')}
          </button>
        </>
      }
      // Enter in the search field leaves the log open.
      onConfirm={() => false}
      onClose={onClose}
    >
      <input
        type="search"
        value={search}
        placeholder={t('adminTools.filterLog')}
        aria-label={t('adminTools.filterLog')}
        onChange={({ target }) => setSearch(target.value)}
      />
      <pre className="server-log selectable">
        {shown.length === 0 && <span className="muted">{list.note}</span>}
        {shown.map((line, index) => (
          <span key={index} className={levelOf(line)}>
            {line}
            {'\n'}
          </span>
        ))}
      </pre>
    </ToolFrame>
  )
}
