import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { useCallback } from 'react'
import { readSetting, useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { findOwnClient, treeClientNickname } from '../store/walk-tree.ts'
import { isOfOthers } from './filter.ts'

/** Tells which lines name us, or hold a word that we want to be told of. The same function until that changes. */
export function useHighlight(): (line: ChatMessage) => boolean {
  const isWanted = useSetting('brondal.settings.chat.highlightName')
  const words = useSetting('brondal.settings.chat.highlightWords')
  const nickname = useClientStore(({ tree }) => {
    const own = findOwnClient(tree)
    return own ? treeClientNickname(own) : ''
  })
  return useCallback(
    (line) =>
      isWanted && isOfOthers(line) && chatMessageMatchesHighlight(line.text, readHighlightWords(), nickname),
    [isWanted, words, nickname],
  )
}

/** The words that people want to be told of, separated by commas or line breaks. */
export function readHighlightWords(): string[] {
  return readSetting('brondal.settings.chat.highlightWords')
    .split(/[\r\n,،]/)
    .map((word) => word.trim())
    .filter(Boolean)
}

/** Whether a chat line names the person or one of their words. */
export function chatMessageMatchesHighlight(text: string, words: string[], nickname = ''): boolean {
  const wanted = [...words, nickname].map((word) => word.trim()).filter(Boolean)
  return wanted.some((word) => {
    const literally = word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    return new RegExp(`(?<![\\p{L}\\p{N}_])${literally}(?![\\p{L}\\p{N}_])`, 'iu').test(text)
  })
}
