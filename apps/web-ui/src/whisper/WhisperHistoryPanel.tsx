import '@brondal/shell/page/dialog.css'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import { useEffect, useId, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { DialogTitle } from '../dialogs/DialogTitle.tsx'
import { useReturnedFocus } from '../dialogs/returned-focus.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { findNode, treeClientUniqueId } from '../store/walk-tree.ts'
import { loadWhisperHistory } from './history.ts'
import type { WhisperHistoryEntry } from './incoming.ts'
import './whisper.css'

const REFRESHED_EVERY_MS = 15_000

/**
 * Who has whispered to us lately. One click answers them. It comes by itself, so it leaves people where they are, and
 * goes with the last whisper.
 */
export function WhisperHistoryPanel({ onClose }: DialogProps<true>) {
  const t = useT()
  const titleId = useId()
  const frame = useRef<HTMLElement>(null)
  useReturnedFocus(frame)
  useSetting('brondal.whisperHistory')
  const [, refresh] = useReducer((times: number) => times + 1, 0)
  useEffect(() => {
    const refreshing = setInterval(refresh, REFRESHED_EVERY_MS)
    return () => clearInterval(refreshing)
  }, [])
  const [aimedAt, setAimedAt] = useState<string[]>([])
  const whispers = inOrderOf(aimedAt, loadWhisperHistory())
  const list = useRef<HTMLDivElement>(null)
  const order = whispers.map(keyOf).join()
  const lastOrder = useRef('')
  useLayoutEffect(() => {
    // Who clicks now has aimed at whoever stood there before. Below them, others may come.
    if (!order.startsWith(lastOrder.current)) list.current!.animate({ pointerEvents: ['none', 'none'] }, 400)
    lastOrder.current = order
  }, [order])
  const isEmpty = whispers.length === 0
  const wasFilled = useRef(false)
  useEffect(() => {
    wasFilled.current ||= !isEmpty
    // People may have opened it to see that there is nothing.
    if (isEmpty && wasFilled.current) onClose()
  }, [isEmpty, onClose])
  const answeredId = useClientStore(({ voiceState: { whisperHeld, whisperTarget }, tree }) => {
    const client = whisperHeld && findNode(tree, whisperTarget?.userId)
    return client ? treeClientUniqueId(client) : null
  })

  return (
    <aside
      ref={frame}
      className="dialog-frame whisper-history"
      aria-labelledby={titleId}
      onKeyDown={({ key }) => key === 'Escape' && onClose()}
      onPointerEnter={() => setAimedAt(whispers.map(keyOf))}
      onPointerLeave={() => setAimedAt([])}
    >
      <DialogTitle
        id={titleId}
        title={t('whisperHistory.title')}
        icon="client-whisper"
        dialog={frame}
        onClose={onClose}
      />
      <div ref={list} className="dialog-body">
        {isEmpty && <p className="muted">{t('whisperHistory.empty')}</p>}
        {whispers.map((whisper) => (
          <button
            key={keyOf(whisper)}
            type="button"
            className="quiet"
            aria-pressed={whisper.uniqueId === answeredId}
            title={t('whisperHistory.whisperBack')}
            onClick={() => useClientStore.getState().answerWhisper(whisper)}
          >
            <SpriteIcon id="client-whisper" />
            <bdi>{whisper.nickname || t('common.unknown')}</bdi>
            <span className="muted">{formatAge(whisper.lastAt, t)}</span>
          </button>
        ))}
      </div>
    </aside>
  )
}

const keyOf = ({ serverKey, uniqueId }: WhisperHistoryEntry) => `${serverKey} ${uniqueId}`

/** Whoever whispers next comes behind those that people aim at: a click would answer somebody else. */
function inOrderOf(aimedAt: string[], whispers: WhisperHistoryEntry[]): WhisperHistoryEntry[] {
  const places = new Map(aimedAt.map((key, place) => [key, place]))
  const placeOf = (whisper: WhisperHistoryEntry) => places.get(keyOf(whisper)) ?? places.size
  return whispers.toSorted((a, b) => placeOf(a) - placeOf(b))
}

function formatAge(lastAt: number, t: Translator['t'], now = Date.now()): string {
  const seconds = Math.max(0, Math.floor((now - lastAt) / 1000))
  const minutes = Math.floor(seconds / 60)
  if (minutes === 0) return t('whisperHistory.ageSeconds', { count: seconds })
  if (minutes < 60) return t('whisperHistory.ageMinutes', { count: minutes })
  return t('whisperHistory.ageHours', { count: Math.floor(minutes / 60) })
}
