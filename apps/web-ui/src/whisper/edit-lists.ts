/*
 * Changes the stored whisper lists on behalf of the interface. Each change loads the lists, builds
 * a new array and hands it to store, which saves it and reports a failure in the event log. Which
 * list is chosen is kept apart from that, in the client store's whisperListsView.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { createEmptyWhisperList, type StoredWhisperList } from './lists.ts'
import { loadWhisperLists, saveWhisperLists } from './stored-lists.ts'
import { targetFromNode, usableTargets, withTargets } from './targets.ts'

/** Each change is stored at once, and begins with the lists as they are by then. */

export function createList(): void {
  const lists = loadWhisperLists()
  // With two lists stored, the new one is given the index 3 in its name.
  const list = createEmptyWhisperList(t('whisperLists.newListName', { index: lists.length + 1 }))
  store([...lists, list])
  chooseList(list.id)
}

export function changeList(listId: string, change: Partial<StoredWhisperList>): void {
  // An unknown listId changes no list, though the lists are still written.
  store(loadWhisperLists().map((list) => (list.id === listId ? { ...list, ...change } : list)))
}

export function removeList(listId: string): void {
  store(loadWhisperLists().filter(({ id }) => id !== listId))
}

export function chooseList(listId: string): void {
  useClientStore.setState(({ whisperListsView }) => ({ whisperListsView: { ...whisperListsView, listId } }))
}

/** Takes somebody from the tree into a list, or a channel, with all below it when wanted. */
export function addTargets(listId: string, node: TreeNode, includeSubchannels: boolean): void {
  const { connectionState, serverInfo, pushLocalEvent } = useClientStore.getState()
  const list = loadWhisperLists().find(({ id }) => id === listId)
  // Without a connection the key is empty, so usableTargets drops the targets and the warning
  // below appears.
  const serverKey = connectionState === 'connected' ? whisperServerKey(serverInfo) : ''
  const targets = targetFromNode(node, serverKey, includeSubchannels)
  // A row that stands for nobody, such as the own client, is passed over without a word.
  if (!list || targets.length === 0) return
  const usable = usableTargets(targets)
  if (usable.length === 0) pushLocalEvent(t('whisperLists.noTargetId'), 'warn')
  else changeList(listId, { targets: withTargets(list.targets, usable) })
}

function store(lists: StoredWhisperList[]): void {
  try {
    saveWhisperLists(lists)
  } catch {
    useClientStore.getState().pushLocalEvent(t('whisper.notStored'), 'error')
  }
}
