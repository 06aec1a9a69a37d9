import { useEffect, useMemo, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useClientStore } from '../../store/client-store.ts'
import { type Column, Table } from '../../table/Table.tsx'
import { type ChannelEntry, createChannelReader } from '../channels.ts'
import type { UseEditor } from './editor.ts'

export function ChannelList({ useEditor, title }: { useEditor: UseEditor; title: string }) {
  const t = useT()
  const [readChannels] = useState(createChannelReader)
  const channels = useClientStore(({ tree }) => readChannels(tree))
  const channelId = useEditor((state) => state.channelId)

  useEffect(() => {
    useEditor.setState({ channels, channelId: channelId ?? channels[0]?.id })
  }, [channels, channelId, useEditor])

  const columns = useMemo(
    (): Column<ChannelEntry>[] => [
      {
        id: 'name',
        title,
        cell: ({ name, depth }) => <span style={{ paddingInlineStart: 12 * depth }}>{name}</span>,
      },
      { id: 'id', title: '#', width: '4em', isNumber: true, cell: ({ id }) => id },
    ],
    [title],
  )

  return (
    <Table
      label={title}
      columns={columns}
      rows={channels}
      keyOf={({ id }) => id}
      note={t('common.loading')}
      selected={channelId}
      onSelect={({ id }) => useEditor.getState().choose({ channelId: id })}
    />
  )
}
