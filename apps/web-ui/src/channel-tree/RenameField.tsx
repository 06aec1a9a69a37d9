import { type KeyboardEvent, type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { setNickname } from '../own-client/own-client.ts'
import { useShownTab } from '../store/client-store.ts'

const MAX_LENGTH = 30
const keepFromRow = (event: SyntheticEvent) => event.stopPropagation()

/** The own nickname, edited in its row. Enter and leaving the field send it, Escape does not. */
export function RenameField({ nickname, onEnd }: { nickname: string; onEnd(): void }) {
  const t = useT()
  const tab = useShownTab()
  const field = useRef<HTMLInputElement>(null)
  const isOpen = useRef(true)

  useLayoutEffect(() => {
    field.current!.focus()
    field.current!.select()
    // The field loses the focus once more when it goes, perhaps because another server is shown now.
    return () => {
      isOpen.current = false
    }
  }, [])

  function end(newNickname = '') {
    if (!isOpen.current) return
    isOpen.current = false
    const name = newNickname.trim().slice(0, MAX_LENGTH)
    if (name && name !== nickname) setNickname(tab, name)
    onEnd()
  }

  function endWithKey(event: KeyboardEvent<HTMLInputElement>) {
    event.stopPropagation()
    const { key, currentTarget, nativeEvent } = event
    if (nativeEvent.isComposing || (key !== 'Enter' && key !== 'Escape')) return
    end(key === 'Enter' ? currentTarget.value : undefined)
    currentTarget.closest<HTMLElement>('[role="tree"]')?.focus({ preventScroll: true })
  }

  return (
    <input
      ref={field}
      aria-label={t('common.nickname')}
      defaultValue={nickname}
      maxLength={MAX_LENGTH}
      onKeyDown={endWithKey}
      onBlur={({ target }) => end(target.value)}
      onPointerDown={keepFromRow}
      onClick={keepFromRow}
      onDoubleClick={keepFromRow}
      onContextMenu={keepFromRow}
    />
  )
}
