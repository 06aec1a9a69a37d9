import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { useEffect, useRef } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { FilesTarget } from './browser-state.ts'

/** Whoever has chosen here goes on here, although the window begins anew with each channel. */
let hasJustChosen = false

/** The channels of the server. The window shows the files of the chosen one. */
export function ChannelChoice({ target, isBusy }: { target: FilesTarget; isBusy: boolean }) {
  const { ask } = useShownTab()
  const choice = useRef<HTMLSelectElement>(null)
  // As texts: the tree is another whenever somebody speaks.
  const channels = useClientStore(
    useShallow(({ tree }) => collectChannels(tree).map(({ id, name }) => `${id} ${name}`)),
  )
  const shown = `${target.channelId} `
  const isListed = channels.some((text) => text.startsWith(shown))

  useEffect(() => {
    if (hasJustChosen) choice.current!.focus()
    hasJustChosen = false
  }, [])

  function choose(channelId: string, channelName: string) {
    hasJustChosen = true
    ask('app.openChannelFilesWindow', { ...target, channelId, channelName })
  }

  return (
    <select
      ref={choice}
      aria-label="Channel"
      value={target.channelId}
      disabled={isBusy}
      onChange={({ currentTarget: { value, selectedOptions } }) => choose(value, selectedOptions[0]!.text)}
    >
      {!isListed && <option value={target.channelId}>{target.channelName}</option>}
      {channels.map((text) => {
        const [id = ''] = text.split(' ', 1)
        return (
          <option key={id} value={id}>
            {text.slice(id.length + 1)}
          </option>
        )
      })}
    </select>
  )
}

/** Those that people can be in: spacers only part the others. */
function collectChannels(nodes: readonly TreeNode[]): TreeNode[] {
  return nodes.flatMap((node) => {
    const isChannel = node.type === 'channel' && !node.flags?.includes('spacer')
    return [...(isChannel ? [node] : []), ...collectChannels(node.children ?? [])]
  })
}
