import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { formatBinding } from '@brondal/shared/hotkeys/binding.ts'
import { useCallback, useEffect, useRef } from 'react'
import { askToConfirm } from '../dialogs/confirm.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { requestTextInput } from '../text-input/request.ts'
import { addTargets, changeList, chooseList, createList, removeList } from './edit-lists.ts'
import type { StoredWhisperList } from './lists.ts'
import { TargetSource } from './TargetSource.tsx'
import { WhisperListEditor } from './WhisperListEditor.tsx'
import './whisper.css'

/** Lists of people and channels, each with a key: while it is held, only they hear us. */
export function WhisperListsDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const lists = useSetting('brondal.whisperLists')
  const view = useClientStore((state) => state.whisperListsView)
  const list = lists.find(({ id }) => id === view.listId) ?? lists[0]
  const listId = list?.id ?? ''
  const add = useCallback(
    (node: TreeNode, includeSubchannels: boolean) => addTargets(listId, node, includeSubchannels),
    [listId],
  )
  return (
    <ModalDialog
      title={t('settings.whisper.listsTitle')}
      icon="client-whisperlists"
      width={920}
      buttons={<p className="muted whisper-hint">{t('whisperLists.footerHint')}</p>}
      // Enter in a field leaves the dialog open.
      onConfirm={() => false}
      onClose={onClose}
    >
      <div className="whisper-lists">
        <Lists lists={lists} chosen={list} />
        {list ? (
          <>
            <WhisperListEditor key={listId} list={list} onChange={(change) => changeList(listId, change)} />
            <TargetSource
              view={view}
              onView={(change) => useClientStore.setState({ whisperListsView: { ...view, ...change } })}
              onAdd={add}
            />
          </>
        ) : (
          <div className="notice">
            <SpriteIcon id="client-whisperlists" size={32} />
            <h2>{t('whisperLists.placeholderTitle')}</h2>
            <p>{t('whisperLists.placeholderBody')}</p>
            <button type="button" className="primary" onClick={createList}>
              {t('whisperLists.createFirst')}
            </button>
          </div>
        )}
      </div>
    </ModalDialog>
  )
}

function Lists({ lists, chosen }: { lists: readonly StoredWhisperList[]; chosen?: StoredWhisperList }) {
  const t = useT()
  const section = useRef<HTMLElement>(null)
  const isEmpty = lists.length === 0
  useEffect(() => {
    // Not into the field for the name: whoever holds a key to talk would write over it.
    const start = isEmpty ? 'footer button' : '[aria-pressed="true"]'
    section.current!.querySelector<HTMLElement>(start)!.focus()
  }, [isEmpty])

  async function rename({ id, name }: StoredWhisperList) {
    const answer = await requestTextInput({
      title: t('common.rename'),
      label: t('whisperLists.renamePrompt'),
      initialValue: name,
    })
    if (answer?.trim()) changeList(id, { name: answer.trim() })
  }
  async function remove({ id }: StoredWhisperList) {
    const question = t('whisperLists.removeConfirm')
    if (await askToConfirm({ question, act: t('common.remove') })) removeList(id)
  }

  return (
    <section ref={section} className="whisper-nav">
      <h2>
        {t('whisperLists.localLists')} <span className="muted">{lists.length}</span>
      </h2>
      <div>
        {isEmpty && <p className="muted">{t('whisperLists.emptyNav')}</p>}
        {lists.map((list) => (
          <button
            key={list.id}
            type="button"
            className="quiet"
            aria-pressed={list === chosen}
            onClick={() => chooseList(list.id)}
          >
            <SpriteIcon id="client-whisper" />
            <span>
              <bdi>{list.name}</bdi>
              <small className="muted">
                {list.hotkey ? formatBinding(list.hotkey, t) : t('whisperLists.noHotkey')}
                {' · '}
                {t('whisperLists.targetCount', { count: list.targets.length })}
              </small>
            </span>
          </button>
        ))}
      </div>
      <footer>
        <button type="button" onClick={createList}>
          {t('common.new')}
        </button>
        <button type="button" disabled={!chosen} onClick={() => rename(chosen!)}>
          {t('common.rename')}
        </button>
        <button type="button" disabled={!chosen} onClick={() => remove(chosen!)}>
          {t('common.remove')}
        </button>
      </footer>
    </section>
  )
}
